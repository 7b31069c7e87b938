import { expect, test } from 'vitest'
import { shots, startKivo } from './harness'

const kivo = await startKivo()
const { callerOf, door } = kivo
const client = await kivo.open()
const { page } = client

const [me, friend] = kivo.accounts
const as = (account = friend) => callerOf(account!)

const column = page.getByRole('navigation', { name: '超级群' })
const islands = () =>
  column.locator('li button').evaluateAll((tiles) => tiles.map((tile) => tile.getAttribute('aria-label')))
const path = () => page.evaluate(() => location.hash.slice(1))

test('a person signs in and finds their islands', async () => {
  expect(await islands()).toEqual([])
  await page.getByPlaceholder('请输入手机号码').fill(me!.mobile)
  await page.getByPlaceholder('请输入验证码').fill('8888')
  await page.getByRole('button', { name: '登录', exact: true }).last().click()
  await expect.poll(islands).toEqual(['云隙冒险团', '周末开黑铺', '像素花园'])
})

test('the search goes on page by page', async () => {
  for (let count = 0; count < 30; count++) await door('island', { channels: 1, members: 1, messages: 0 })
  await column.getByRole('button', { name: '发现超级群' }).click()
  await page.getByText('星轨研究所').waitFor()
  await shots(client, 'discover')

  await page.getByPlaceholder('搜索群号/群名').fill('万人')
  await page.keyboard.press('Enter')
  const tiles = page.getByRole('region', { name: '发现更多超级群' }).getByRole('listitem')
  await expect.poll(() => tiles.count()).toBe(24)
  await page.getByText('数据加载中...').scrollIntoViewIfNeeded()
  await expect.poll(() => tiles.count()).toBe(30)
  await page.getByText('没有更多啦...').waitFor()
  await page.getByRole('button', { name: '清空' }).click()
  await page.getByText('星轨研究所').waitFor()
})

test('a private message from another client marks the entry and its conversation', async () => {
  const chat = column.getByRole('button', { name: /^消息/ })
  await as()('/message/sendV2', { toUid: me!.uid, content: '周六别忘了 🎮', chatMsgType: 1, tk: 'one' })
  await expect.poll(() => chat.getAttribute('aria-label')).toBe('消息，有新消息')

  await chat.click()
  expect(await chat.getAttribute('aria-label')).toBe('消息')
  const conversation = page.getByRole('button', { name: friend!.nickName }).first()
  await expect.poll(() => conversation.innerText()).toMatch(/^3\s/)
  await shots(client, 'conversations')

  await conversation.click()
  expect(await path()).toBe(`/channel/chat/${friend!.uid}`)
  await expect.poll(() => conversation.innerText()).not.toMatch(/^3\s/)
})

test('islands are opened, sorted and left by keyboard and by events', async () => {
  await page.reload()
  await column.getByRole('button', { name: '云隙冒险团' }).waitFor()
  await column.getByRole('button', { name: '云隙冒险团' }).click()
  await expect.poll(path).toMatch(/^\/channel\/1001\//)
  // The channel takes the focus when it has loaded.
  await page.locator('[role=textbox]:focus').waitFor()
  await column.getByRole('button', { name: '云隙冒险团' }).press('Alt+ArrowDown')
  await expect.poll(async () => (await islands()).slice(0, 2)).toEqual(['周末开黑铺', '云隙冒险团'])
  await page.getByText('冒险大厅').waitFor()
  await shots(client, 'island')

  // Somebody who leaves on the phone sees the island go here too.
  await as(me)('/island/v3/islands/1002/leave')
  await expect.poll(async () => (await islands())[0]).toBe('云隙冒险团')
  await page.reload()
  await expect.poll(async () => (await islands()).slice(0, 2)).toEqual(['云隙冒险团', '像素花园'])
})

test('a start without network waits for it', async () => {
  // The window itself comes over the network here, so only what the page knows of it is changed.
  await page.addInitScript(() => {
    let isOnline = false
    addEventListener('online', () => (isOnline = true), { capture: true })
    Object.defineProperty(navigator, 'onLine', { get: () => isOnline })
  })
  await page.reload()
  await page.getByText('传送中').waitFor()
  expect(await column.count()).toBe(0)
  await page.evaluate(() => void dispatchEvent(new Event('online')))
  await expect.poll(async () => (await islands()).length).toBeGreaterThan(1)
  await expect.poll(() => page.getByText('传送中').count()).toBe(0)
})
