import { expect, test } from 'vitest'
import { draftIsGone, hold, startKivo, toast } from './harness'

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

/** Keeps the next call of this kind waiting until the function that this gives is called. */
const holdNext = async (text: string, call: string) =>
  hold(page, `/island/v4/channels/${channelId}/messages/${await row(text).getAttribute('id')}/${call}`)

async function say(text: string) {
  await page.keyboard.insertText(text)
  await page.keyboard.press('Enter')
  await expect.poll(() => row(text).getAttribute('id')).toBeTruthy()
}
async function edit(text: string, to: string) {
  // A resting pointer means no message.
  await editor.hover()
  await row(text).hover()
  await row(text).getByRole('button', { name: '编辑' }).click()
  await page.keyboard.press('Control+A')
  await page.keyboard.insertText(to)
  await page.keyboard.press('Enter')
}
const EDIT = '/island/v{ver}/channels/{channelId}/messages/{messageId}/edit'

test('what is written right after an edit is a message of its own, whenever the answer comes', async () => {
  await go(`/channel/${islandId}/${channelId}`)
  await editor.click()
  await say('明天八点')
  await page.keyboard.insertText('我带药')
  const release = await holdNext('明天八点', 'edit')
  await edit('明天八点', '明天九点')
  await row('明天九点').locator('.message-sending').waitFor()
  expect(await editor.textContent()).toBe('我带药')
  await page.keyboard.insertText('水')
  await page.keyboard.press('Enter')
  await expect.poll(() => row('我带药水').getAttribute('id')).toBeTruthy()

  // The second edit waits for the first, and begins with what the row shows.
  await row('明天九点').hover()
  await row('明天九点').getByRole('button', { name: '编辑' }).click()
  expect(await editor.textContent()).toBe('明天九点')
  await page.keyboard.insertText('半')
  await page.keyboard.press('Enter')
  // A look elsewhere neither loses it nor opens it again.
  await go(`/channel/${islandId}/${channelId + 1}`)
  await page.getByRole('heading', { name: '频道 2' }).first().waitFor()
  await go(`/channel/${islandId}/${channelId}`)
  await row('明天九点半').locator('.message-sending').waitFor()
  expect(await page.getByText('正在编辑').count()).toBe(0)
  release()
  await row('明天九点半 (已编辑)').waitFor()
  await expect.poll(() => row('明天九点半').locator('.message-sending').count()).toBe(0)
  await draftIsGone(page, '明天九点半')
  const stored = await asFriend(`/island/v3/channels/${channelId}/messages`, { size: 2 })
  expect(stored.data).toMatchObject({ list: [{ content: '明天九点半' }, { content: '我带药水' }] })
})

test('an edit that is refused or finds no service waits at its message', async () => {
  await editor.click()
  await say('八点集合')
  await page.keyboard.insertText('另一句没写完的话')
  const failed = row('八点集合').getByText('修改没有保存')
  await order({ path: EDIT, status: -23000, message: '内容违规' })
  await edit('八点集合', '九点集合')
  await toast(page, '内容违规')
  await failed.waitFor()
  expect(await editor.textContent()).toBe('另一句没写完的话')

  await row('八点集合').getByRole('button', { name: '继续编辑' }).click()
  await page.getByText('正在编辑：八点集合').waitFor()
  expect([await editor.textContent(), await failed.count()]).toEqual(['九点集合', 0])
  await cutNext('/edit')
  await page.keyboard.press('Enter')
  await toast(page, '网络连接失败')
  await failed.waitFor()

  // After a restart the text is all that is known of it.
  await page.reload()
  await page.getByText('正在编辑：八点集合').waitFor()
  await expect.poll(() => editor.textContent()).toBe('九点集合')
  await editor.press('Enter')
  await row('九点集合 (已编辑)').waitFor()
  await expect.poll(() => editor.textContent()).toBe('另一句没写完的话')
})

test('an edit whose answer gets lost is saved', async () => {
  await order({ path: EDIT, instead: 'nothing' })
  await edit('九点集合', '十点集合')
  await row('十点集合 (已编辑)').waitFor()
  await expect.poll(() => row('十点集合').locator('.message-sending').count()).toBe(0)
  expect(await page.getByText('修改没有保存').count()).toBe(0)
  await draftIsGone(page, '十点集合')
})

test('of several clicks on a reaction the last one counts', async () => {
  await editor.click()
  await say('投票')
  const ids = await row('投票').getAttribute('id')
  const chip = row('投票').locator('.chip[aria-pressed]')
  const look = async () => [await chip.getAttribute('aria-pressed'), (await chip.textContent())?.trim()]
  const release = await hold(page, `/island/v3/messages/${ids}/reactions/create`)
  const pick = async () => {
    await row('投票').hover()
    await row('投票').getByRole('button', { name: '添加反应' }).first().click()
    await page.getByRole('dialog', { name: '添加反应' }).getByRole('button').first().click()
  }
  await pick()
  await expect.poll(look).toEqual(['true', '1'])
  // Given once more it stays.
  await pick()
  expect(await look()).toEqual(['true', '1'])
  await chip.click()
  expect(await look()).toEqual(['false', '1'])
  release()
  await expect.poll(() => chip.count()).toBe(0)
})

test('a withdrawal that fails says so, and the message stays', async () => {
  await cutNext('/delete')
  const withdraw = async () => {
    await row('十点集合').click({ button: 'right' })
    await page.getByRole('menuitem', { name: '撤回' }).click()
    await page.getByRole('dialog').getByRole('button', { name: '确定' }).click()
  }
  await withdraw()
  await toast(page, '网络连接失败')
  expect(await row('十点集合').count()).toBe(1)

  const release = await hold(
    page,
    `/island/v3/channels/${channelId}/messages/${await row('十点集合').getAttribute('id')}/delete`,
  )
  await withdraw()
  await expect.poll(() => row('十点集合').getAttribute('class')).toContain('withdrawn')
  await row('十点集合').click({ button: 'right' })
  expect(await page.getByRole('menuitem', { name: '撤回' }).count()).toBe(0)
  await page.keyboard.press('Escape')
  release()
  await row('十点集合').waitFor({ state: 'detached' })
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
