import { expect, test } from 'vitest'
import { startKivo, toast } from './harness'

const kivo = await startKivo()
const { callerOf, accountOf, door, order } = kivo
const client = await kivo.open('阿狸不熬夜')
const { page } = client

const me = accountOf('阿狸不熬夜')
const friend = accountOf('木木打野')
const asFriend = callerOf(friend!)

const go = (path: string) => page.evaluate((path) => void (location.hash = path), path)
const editor = page.getByRole('textbox', { name: '说点什么' }).filter({ visible: true })
const row = (text: string) =>
  page.locator('.message-view .msg-item', { has: page.locator('.msg-content', { hasText: text }) })

const { islandId, channelId } = await door('island', { channels: 2, members: 3, messages: 3 })

/** The next call of this kind finds no network. */
const cutNext = (call: string) =>
  page.route(`**/messages/*${call}`, (route) => route.abort('internetdisconnected'), { times: 1 })

test('an edit stays in the editor until the service has it', async () => {
  await go(`/channel/${islandId}/${channelId}`)
  await editor.click()
  await page.keyboard.insertText('八点集合')
  await page.keyboard.press('Enter')
  await expect.poll(() => row('八点集合').getAttribute('id')).toBeTruthy()
  await page.keyboard.insertText('另一句没写完的话')

  await row('八点集合').hover()
  await row('八点集合').getByRole('button', { name: '编辑' }).click()
  await page.keyboard.press('Control+A')
  await page.keyboard.insertText('九点集合')
  const edit = '/island/v{ver}/channels/{channelId}/messages/{messageId}/edit'
  await cutNext('/edit')
  await page.keyboard.press('Enter')
  await toast(page, '网络连接失败')
  expect(await editor.textContent()).toBe('九点集合')

  await order({ path: edit, status: -23000, message: '内容违规' })
  await page.keyboard.press('Enter')
  await toast(page, '内容违规')
  await go(`/channel/${islandId}/${channelId + 1}`)
  await page.getByRole('heading', { name: '频道 2' }).first().waitFor()
  expect(await editor.textContent()).toBe('')
  await go(`/channel/${islandId}/${channelId}`)
  await page.getByText('正在编辑：八点集合').waitFor()
  await expect.poll(() => editor.textContent()).toBe('九点集合')

  await editor.press('Enter')
  await row('九点集合 (已编辑)').waitFor()
  await expect.poll(() => editor.textContent()).toBe('另一句没写完的话')
})

test('a withdrawal that fails says so, and the message stays', async () => {
  await cutNext('/delete')
  const withdraw = async () => {
    await row('九点集合').click({ button: 'right' })
    await page.getByRole('menuitem', { name: '撤回' }).click()
    await page.getByRole('dialog').getByRole('button', { name: '确定' }).click()
  }
  await withdraw()
  await toast(page, '网络连接失败')
  expect(await row('九点集合').count()).toBe(1)
  await withdraw()
  await row('九点集合').waitFor({ state: 'detached' })
})

const conversation = page.locator('.chat-list .list-entry', { hasText: friend.nickName })
const unread = () =>
  conversation
    .locator('.badge')
    .textContent({ timeout: 1000 })
    .catch(() => '')
const write = (content: string) =>
  asFriend('/message/sendV2', { toUid: me.uid, chatMsgType: 1, content, tk: content })

test('a private message is read when it is seen, not while the user is elsewhere', async () => {
  await go(`/channel/chat/${friend.uid}`)
  const chat = page.locator('[role=log][aria-label=私信]')
  await chat.locator('.msg-item').first().waitFor()
  await expect.poll(unread).toBe('')

  await go(`/channel/${islandId}/${channelId}`)
  await editor.waitFor()
  await write('你在吗')
  await chat.getByText('你在吗').waitFor({ state: 'attached' })
  await expect.poll(unread).toBe('1')
  const asMe = callerOf(me)
  const atService = async () => {
    const { data } = await asMe<{ list: { countUnread: number }[] }>('/message/v2/conversations', {
      lastTimestamp: 1,
    })
    return data.list[0]!.countUnread
  }
  expect(await atService()).toBe(1)

  await go(`/channel/chat/${friend.uid}`)
  await chat.getByText('你在吗').waitFor()
  await expect.poll(unread).toBe('')
  await expect.poll(atService).toBe(0)
})

test('a conversation that was deleted does not come back by itself', async () => {
  await conversation.click({ button: 'right' })
  await page.getByRole('menuitem', { name: '删除' }).click()
  await conversation.waitFor({ state: 'detached' })
  for (let start = 0; start < 2; start++) {
    const synced = page.waitForResponse((response) => response.url().endsWith('/conversations'))
    await page.reload()
    await synced
    await page.getByRole('navigation', { name: '超级群' }).getByRole('button', { name: '消息' }).click()
    await page.locator('.chat-list .list-entry').nth(2).waitFor({ state: 'attached' })
    expect(await conversation.count()).toBe(0)
  }
  await write('又是我')
  await expect.poll(() => conversation.count()).toBe(1)
})
