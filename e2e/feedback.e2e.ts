import { expect, test } from 'vitest'
import type { utils } from '../app/core/utils'
import { shots, startKivo } from './harness'

const kivo = await startKivo()
const client = await kivo.open()
const { page } = client

/** Runs one of the client's own functions in its page. */
const call = <K extends keyof typeof utils>(name: K, ...args: unknown[]) =>
  page.evaluate(
    ([name, args]) => {
      const root = document.querySelector('#root') as unknown as {
        __vue_app__: {
          config: { globalProperties: { $utils: Record<string, (...args: unknown[]) => unknown> } }
        }
      }
      return root.__vue_app__.config.globalProperties.$utils[name]!(...args)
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
