import type { Page } from 'playwright-core'
import { beforeAll, expect, test } from 'vitest'
import { shots, startKivo, type Client } from './harness'
import { hearsSomebody } from './harness/sound'
import { channel, connection, microphone, openIsland, row } from './harness/voice'

const LOUNGE = '挂机听歌'
const SECOND_SERVICE = '随便聊聊'
const MEETING = '指挥会议室'
const [OWNER, GUEST] = ['阿狸不熬夜', '七海Nana']

const kivo = await startKivo()
const { order } = kivo
const [owner, guest] = await Promise.all([OWNER, GUEST].map((name) => kivo.open(name)))

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true })
const memberRow = (page: Page, name: string) => page.locator('.voice-member', { hasText: name })

/** Opens the channel and takes part. */
async function join({ page }: Client, title: string) {
  await channel(page, title).click()
  await button(page, '加入语音频道').click()
  await connection(page).getByText(title).waitFor()
}
const isConnected = ({ page }: Client) => connection(page).getByText('语音已连接').waitFor()

beforeAll(async () => {
  await Promise.all([owner, guest].map(({ page }) => openIsland(page)))
})

test('who joins for the first time learns why it is quiet, and a failed connection comes by itself', async () => {
  await join(owner, LOUNGE)
  await isConnected(owner)
  await order({ path: '/api/getVoiceChannelToken', status: -1, times: 2 })
  await join(guest, LOUNGE)
  await connection(owner.page).getByText('正在连接…').waitFor()
  await isConnected(owner)

  await microphone(guest.page).click()
  expect(await hearsSomebody(owner)).toBe(false)
  await shots(owner, 'voice-muted')
  await button(owner.page, '打开扬声器').click()
  await expect.poll(() => hearsSomebody(owner)).toBe(true)
})

test('the panel and the row show from the click on where the user is going', async () => {
  const { page } = guest
  let release = () => {}
  const released = new Promise<void>((done) => (release = done))
  await page.route('**/channels/*/join*', (route) => released.then(() => route.continue()), { times: 1 })
  await channel(page, SECOND_SERVICE).dblclick()
  await connection(page).getByText(SECOND_SERVICE).waitFor()
  await connection(page).getByText('正在连接…').waitFor()
  await row(page, SECOND_SERVICE).locator('.live').waitFor()
  await shots(guest, 'voice-joining')
  release()
  await isConnected(guest)
  await join(guest, LOUNGE)
  await isConnected(guest)
})

test('people hear each other on the second voice service, and the music that one of them shares', async () => {
  await guest.page.route('**/channels/*/join*', (route) => route.abort('internetdisconnected'), { times: 1 })
  await channel(guest.page, SECOND_SERVICE).dblclick()
  await guest.page.getByText('服务器没有响应，请重新加入语音频道').waitFor()
  await connection(guest.page).waitFor({ state: 'detached' })

  await Promise.all([owner, guest].map((client) => join(client, SECOND_SERVICE)))
  await microphone(owner.page).click()
  await expect.poll(() => hearsSomebody(owner)).toBe(true)
  await expect.poll(() => hearsSomebody(guest)).toBe(true)

  const music = connection(owner.page).getByRole('button', { name: '伴奏' })
  await microphone(owner.page).hover()
  await owner.page.getByRole('slider', { name: '麦克风音量' }).press('Home')
  await expect.poll(() => hearsSomebody(guest)).toBe(false)
  await music.click()
  await owner.page.getByRole('menuitemradio', { name: '网易云音乐' }).click()
  await expect.poll(() => hearsSomebody(guest)).toBe(true)
  await music.click()
  await shots(owner, 'voice-music')
  await owner.page.getByRole('menuitem', { name: '停止伴奏' }).click()
  await expect.poll(() => hearsSomebody(guest)).toBe(false)
})

test('a hand is raised and agreed to, and its owner speaks', async () => {
  await Promise.all([owner, guest].map((client) => join(client, MEETING)))
  await guest.page.locator('.controls').getByRole('button', { name: '举手' }).click()
  await button(owner.page, '举手中（1人）').click()
  await shots(owner, 'voice-hand')
  expect(await hearsSomebody(owner)).toBe(false)
  await button(owner.page, `同意${GUEST}上麦`).click()
  await guest.page.getByText('你已上麦').waitFor()
  await expect.poll(() => hearsSomebody(owner)).toBe(true)
  await button(owner.page, '举手中（0人）').waitFor()
})

test('who quits while talking has left the channel before the program ends', async () => {
  await memberRow(owner.page, GUEST).waitFor()
  await guest.control.quit()
  await guest.ended
  const reports = await (await fetch(`${kivo.service.origin}/dev/reports`)).json()
  expect(reports).toContainEqual(expect.objectContaining({ eventName: 'app_close' }))
  await memberRow(owner.page, GUEST).waitFor({ state: 'detached' })
})
