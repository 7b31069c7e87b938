import { expect, test } from 'vitest'
import type { utils } from '../app/core/utils'
import { shots, startKivo } from './harness'

const kivo = await startKivo()
const client = await kivo.open()
const { page } = client

type Root = { __vue_app__: { config: { globalProperties: { $utils?: Record<string, unknown> } } } }

// They come after the first view.
await page.waitForFunction(() => {
  const root = document.querySelector('#root') as unknown as Root
  return root.__vue_app__.config.globalProperties.$utils
})

/** Runs one of the client's own functions in its page. */
const call = <K extends keyof typeof utils>(name: K, ...args: unknown[]) =>
  page.evaluate(
    ([name, args]) => {
      const root = document.querySelector('#root') as unknown as Root
      const { [name]: run } = root.__vue_app__.config.globalProperties.$utils!
      return (run as (...args: unknown[]) => unknown)(...args)
    },
    [name, args] as const,
  )

const focused = () => page.evaluate(() => document.activeElement?.textContent?.trim())
const isOpen = (name: string) => page.getByRole('dialog', { name }).isVisible()

test('a dialog keeps the keyboard, and Esc closes the newest one first', async () => {
  const first = call('showModal', { title: '退出群', content: '退出后看不到群里的消息。' })
  await expect.poll(focused).toBe('确定')
  await shots(client, 'modal')

  const second = call('showModal', {
    title: '删除频道',
    content: '消息不能恢复，见 https://example.com/help 。',
    inputValidate: '删除',
    confirmText: '删除',
    confirmClass: 'danger',
  })
  await page.getByPlaceholder('请输入“删除”完成验证').waitFor()
  await shots(client, 'modal-typed')
  const stops: (string | undefined)[] = []
  for (let press = 0; press < 5; press++) {
    await page.keyboard.press('Tab')
    stops.push(await focused())
  }
  expect(stops).toEqual(['取消', '删除', '', 'https://example.com/help', ''])

  await page.keyboard.type('删')
  await page.keyboard.press('Enter')
  await page.getByText('验证失败').waitFor()
  expect(await isOpen('删除频道')).toBe(true)
  await page.keyboard.press('Escape')
  expect(await second).toEqual({})
  expect(await isOpen('退出群')).toBe(true)
  await expect.poll(focused).toBe('确定')
  await page.keyboard.press('Enter')
  expect(await first).toEqual({ confirm: true })
})

test('a long text scrolls inside its dialog, whose buttons stay in reach', async () => {
  const content = Array.from({ length: 80 }, (_, line) => `${line + 1}. 修复了一个问题`).join('\n')
  const answer = call('showModal', { title: '更新提示', content })
  const button = page.getByRole('button', { name: '确定' })
  await button.waitFor()
  const { y, height } = (await button.boundingBox())!
  expect(y + height).toBeLessThan(await page.evaluate(() => innerHeight))
  await button.click()
  expect(await answer).toEqual({ confirm: true })
})

test('what is said again starts anew instead of standing there twice', async () => {
  for (let times = 0; times < 15; times++) await call('toast', '网络连接失败')
  await call('toast', '已复制')
  await expect.poll(() => page.locator('.toast').allInnerTexts()).toEqual(['网络连接失败', '已复制'])
})
