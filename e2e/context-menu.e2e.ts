import { expect, test } from 'vitest'
import { startKivo } from './harness'

const kivo = await startKivo()
const { page, control } = await kivo.open('阿狸不熬夜')

const menu = page.locator('.context-menu')
const focused = () => page.evaluate(() => document.activeElement?.textContent?.trim())
const isGone = () => menu.waitFor({ state: 'detached' })
const rightClick = (channel: string) => page.getByText(channel, { exact: true }).click({ button: 'right' })

await page.evaluate(() => void (location.hash = '#/channel/1001'))
await page.getByText('截图与摄影').waitFor()

test('the keyboard moves through the menu and its sub-menu', async () => {
  await rightClick('冒险大厅')
  for (const [key, row] of [
    ['ArrowUp', '删除频道'],
    ['ArrowDown', '推送通知设置'],
    ['f', '复制频道'],
    ['t', '推送通知设置'],
    ['ArrowRight', '跟随群设置（全部）'],
    ['ArrowDown', '所有消息都通知'],
    ['ArrowLeft', '推送通知设置'],
    ['ArrowRight', '跟随群设置（全部）'],
    ['End', '永不通知'],
  ]) {
    await page.keyboard.press(key!)
    expect(await focused()).toBe(row)
  }
  await page.getByRole('menuitemradio', { checked: true }).waitFor()
})

test('a choice closes the menu and asks', async () => {
  await rightClick('冒险大厅')
  await page.keyboard.press('t')
  await page.keyboard.press('ArrowRight')
  await page.keyboard.press('End')
  await page.keyboard.press('Enter')
  await isGone()
  await page.getByText('确定选择 永不通知 吗？').waitFor()
  await page.getByRole('button', { name: '确定' }).click()
  await page.getByText('设置成功').waitFor()
})

test('the pointer reaches a sub-menu across other rows', async () => {
  await rightClick('冒险大厅')
  const row = (await menu.getByText('推送通知设置').boundingBox())!
  const choice = page.getByText('永不通知')
  await page.mouse.move(row.x + 20, row.y + 4)
  await page.mouse.move(row.x + 22, row.y + 6)
  const { x, y } = (await choice.boundingBox())!
  await page.mouse.move(x + 20, y + 8, { steps: 12 })
  await expect.poll(focused).toBe('永不通知')
  await page.mouse.move(x + 20, y + 200, { steps: 4 })
  await expect.poll(() => choice.isVisible()).toBe(false)
})

test('a second right click moves the menu; a press, the wheel and Esc close it', async () => {
  await rightClick('冒险大厅')
  const first = (await menu.boundingBox())!
  await rightClick('团本指挥')
  await expect.poll(async () => (await menu.last().boundingBox())?.y).not.toBe(first.y)
  await expect.poll(() => menu.count()).toBe(1)
  await page.mouse.click(900, 60)
  await isGone()

  await rightClick('团本指挥')
  await page.mouse.move(900, 300)
  await page.mouse.wheel(0, 100)
  await isGone()

  await rightClick('团本指挥')
  await page.keyboard.press('Escape')
  await isGone()
})

/** Binds a menu to an area in the lower right corner: a text, a volume where asked for, and plain entries. */
const bind = (count: number, volume?: number) =>
  page.evaluate(
    ([count, volume]) => {
      type Bind = (element: HTMLElement, binding: object) => void
      const root = document.querySelector('#root') as unknown as {
        __vue_app__: { _context: { directives: { contextmenu: { mounted: Bind } } } }
      }
      document.querySelector('#area')?.remove()
      const area = document.body.appendChild(Object.assign(document.createElement('div'), { id: 'area' }))
      area.style.cssText = 'position: fixed; right: 0; bottom: 0; width: 300px; height: 300px'
      const chosen: string[] = ((window as unknown as { chosen: string[] }).chosen = [])
      const rows = Array.from({ length: count - 1 }, (_, index) => ({
        title: `第 ${index + 1} 项`,
        cb: (click: MouseEvent, opening: MouseEvent) => chosen.push(`${click.type} ${opening.type}`),
      }))
      const slider = {
        type: 'CONTEXT_MENU_VOICE',
        value: volume,
        changeVolume: (to: number) => chosen.push(`${to}`),
      }
      const value = ['只是文字', ...(volume ? [slider] : []), ...rows]
      root.__vue_app__._context.directives.contextmenu.mounted(area, { arg: 'list', modifiers: {}, value })
    },
    [count, volume] as const,
  )

test('the menu stays inside the window and scrolls from 14 entries on', async () => {
  for (const [count, scrolls] of [
    [13, false],
    [14, false],
    [40, true],
  ] as const) {
    await bind(count)
    await page.mouse.click(1290, 790, { button: 'right' })
    const box = (await menu.boundingBox())!
    expect(box.x + box.width).toBeLessThanOrEqual(1300)
    expect(box.y).toBeGreaterThanOrEqual(0)
    expect(box.y + box.height).toBeLessThanOrEqual(800)
    expect(await menu.evaluate((element) => element.scrollHeight > element.clientHeight)).toBe(scrolls)
  }
})

test('a text does nothing, an entry runs once, and the owner is marked meanwhile', async () => {
  const isMarked = () => page.locator('#area.contextmenu-selector').count()
  await bind(3)
  await page.mouse.click(1100, 600, { button: 'right' })
  await menu.getByText('只是文字').click({ force: true })
  expect([await menu.count(), await isMarked()]).toEqual([1, 1])
  await menu.getByText('第 1 项').click()
  await isGone()
  expect(await isMarked()).toBe(0)
  expect(await page.evaluate(() => (window as unknown as { chosen: string[] }).chosen)).toEqual([
    'click contextmenu',
  ])
})

test('a volume is set without closing the menu, by the pointer and by keys', async () => {
  await bind(2, 60)
  await page.mouse.click(1100, 600, { button: 'right' })
  const slider = menu.getByRole('slider', { name: '音量' })
  for (const key of ['ArrowDown', 'ArrowLeft', 'ArrowDown', 'ArrowUp', 'ArrowLeft']) {
    await page.keyboard.press(key)
  }
  expect(await slider.getAttribute('aria-valuenow')).toBe('58')
  await slider.click({ position: { x: 0, y: 10 } })
  expect(await page.evaluate(() => (window as unknown as { chosen: string[] }).chosen)).toEqual([
    '59',
    '58',
    '0',
  ])
  expect(await menu.isVisible()).toBe(true)
  await page.keyboard.press('Escape')
  await isGone()
})

test('a menu that a key opens has its first row at once, and the key that is still held chooses nothing', async () => {
  await page.getByRole('search').getByRole('textbox').click()
  await page.getByRole('button', { name: '筛选成员' }).click()
  await page.getByRole('button', { name: '身份组：全部' }).focus()
  await page.keyboard.down('Enter')
  await expect.poll(focused).toBe('全部')
  // A held key comes again and again.
  await page.keyboard.down('Enter')
  expect(await menu.isVisible()).toBe(true)
  await page.keyboard.up('Enter')
  await page.keyboard.press('Escape')
  await isGone()
  await page.keyboard.press('Escape')
})

test('a new window size closes the menu', async () => {
  await rightClick('团本指挥')
  await control.resize(1200, 700)
  await isGone()
})
