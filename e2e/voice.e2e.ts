import { beforeAll, expect, test } from 'vitest'
import type { App } from 'vue'
import type { store } from '../app/core/store'
import { startKivo, type Client } from './harness'
import { hearsSomebody } from './harness/sound'
import { channel, openIsland, row } from './harness/voice'

const ISLAND = 1001
const LOUNGE = '挂机听歌'
const CHAT = '随便聊聊'
const CLICKS = 100

const kivo = await startKivo()
const { callerOf } = kivo
const accounts = kivo.accounts.slice(0, 3)
const [firstUid, secondUid, thirdUid] = accounts.map(({ uid }) => uid)
const [one, two, three] = await Promise.all(accounts.map(({ nickName }) => kivo.open(nickName)))

const owner = callerOf(accounts[0]!)
const { data } = await owner<{ list: { id: number; title: string }[] }>('/island/v5/islands/channels', {
  islandId: ISLAND,
})
const idOf = (title: string) => data.list.find((channel) => channel.title === title)!.id

type Store = typeof store
declare global {
  interface HTMLElement {
    __vue_app__: App
  }
  interface Window {
    /** The client's own store, by which the journeys press the buttons of the voice panel. */
    kivoStore: Store
  }
}

const quit = ({ page }: Client) => page.evaluate(() => window.kivoStore.dispatch('QUIT_VOICE_CHANNEL'))
const switchMic = ({ page }: Client) => page.evaluate(() => window.kivoStore.dispatch('SWITCH_MIC_VOICE'))
const voiceOf = ({ page }: Client) =>
  page.evaluate(() => {
    const { voiceState, connectStatus, isMic, speakers } = window.kivoStore.state.voice
    return {
      channelId: connectStatus === 2 ? voiceState?.channelId : undefined,
      isMic,
      speakers: [...speakers].sort((a, b) => a - b),
    }
  })

async function join(client: Client, title: string) {
  if ((await voiceOf(client)).channelId === idOf(title)) return
  // The event alone: rows come and go above this one, and a pointer would then hit its neighbour.
  await channel(client.page, title).dispatchEvent('dblclick')
  await expect.poll(() => voiceOf(client)).toMatchObject({ channelId: idOf(title) })
}
/** Joins with an open microphone, and so with an open speaker. */
async function talk(client: Client, title: string) {
  await join(client, title)
  if (!(await voiceOf(client)).isMic) await switchMic(client)
}

/** In which channels window, store, service and voice service see the user. */
async function placesOf({ page }: Client, uid: number) {
  const shown = await page
    .locator('.live')
    .evaluateAll((rows) => rows.map((item) => item.closest('[role=treeitem]')!.ariaLabel!.split('，')[0]!))
  const joined = await page.evaluate(() => window.kivoStore.state.voice.voiceState?.channelId)
  const listed = await Promise.all(
    [LOUNGE, CHAT].map(async (title) => {
      const fields = { channelId: idOf(title) }
      const reply = await owner<{ list: { uid: number }[] }>('/island/v4/channels/voice/users', fields)
      return reply.data.list.some((member) => member.uid === uid) ? [idOf(title)] : []
    }),
  )
  const rooms = (await (await fetch(`${kivo.service.origin}/dev/voice`)).json()) as Record<string, number[]>
  const connected = Object.keys(rooms).filter((name) => rooms[name].includes(uid))
  return {
    window: shown.map(idOf),
    store: joined ? [joined] : [],
    service: listed.flat(),
    engine: connected.map((name) => Number(name.replace(/.*vc_/, ''))),
  }
}
const everywhere = (...titles: string[]) => {
  const ids = titles.map(idOf)
  return { window: ids, store: ids, service: ids, engine: ids }
}

beforeAll(async () => {
  for (const { page } of [one, two, three]) {
    await openIsland(page)
    await channel(page, '新人报到').click()
    await page.evaluate(() => {
      const { __vue_app__ } = document.querySelector<HTMLElement>('#root')!
      window.kivoStore = __vue_app__.config.globalProperties.$store as unknown as Store
    })
  }
})

test('people hear each other, as loud as each of them likes it', async () => {
  await talk(one, LOUNGE)
  // Nobody is there to hear the first one.
  expect((await placesOf(one, firstUid)).engine).toEqual([])
  await talk(two, LOUNGE)
  await join(three, LOUNGE)
  await expect.poll(() => placesOf(one, firstUid)).toEqual(everywhere(LOUNGE))

  await expect.poll(() => hearsSomebody(one)).toBe(true)
  await expect.poll(() => hearsSomebody(two)).toBe(true)
  // A new user's speaker is off at first; who speaks shows all the same.
  expect(await hearsSomebody(three)).toBe(false)
  await expect.poll(() => voiceOf(three)).toMatchObject({ speakers: [firstUid, secondUid] })

  const sentBitRate = () => one.page.evaluate(() => window.kivoStore.state.voice.audioQuality.txAudioKBitRate)
  await expect.poll(sentBitRate).toBeGreaterThan(0)

  const setVolume = (volume: number) =>
    one.page.evaluate((user) => window.kivoStore.dispatch('SET_OTHER_VOLUME', user), {
      uid: secondUid,
      volume,
    })
  await setVolume(0)
  await expect.poll(() => hearsSomebody(one)).toBe(false)
  await setVolume(100)
  await expect.poll(() => hearsSomebody(one)).toBe(true)
  await switchMic(two)
  await expect.poll(() => hearsSomebody(one)).toBe(false)
})

test('who has missed somebody’s coming while the broker was lost hears them, though the service is busy at first', async () => {
  await Promise.all([quit(two), quit(three)])
  await talk(one, LOUNGE)
  await expect.poll(async () => (await placesOf(one, firstUid)).engine).toEqual([])
  await kivo.door('cut', { uid: firstUid, isDown: true })
  await talk(two, LOUNGE)
  await kivo.order({ path: '/island/channel/recentlyVoiceStatus', uid: firstUid, status: -5, times: 2 })
  await kivo.door('cut', { uid: firstUid, isDown: false })
  await expect.poll(() => hearsSomebody(one)).toBe(true)
  expect(await hearsSomebody(two)).toBe(true)
})

test('nobody hears those who go elsewhere, are sent away or are lost', async () => {
  await talk(one, LOUNGE)
  await talk(two, LOUNGE)
  await join(three, LOUNGE)
  await expect.poll(() => hearsSomebody(one)).toBe(true)
  await talk(two, CHAT)
  await expect.poll(() => placesOf(two, secondUid)).toEqual(everywhere(CHAT))
  expect(await hearsSomebody(one)).toBe(false)

  await talk(two, LOUNGE)
  await expect.poll(() => hearsSomebody(one)).toBe(true)
  await owner(`/island/v3/channels/${idOf(LOUNGE)}/voice/users/${secondUid}/kick`)
  await expect.poll(() => placesOf(two, secondUid)).toEqual(everywhere())
  expect(await hearsSomebody(one)).toBe(false)

  const count = row(one.page, LOUNGE).locator('.count')
  expect(await count.innerText()).toBe('2/8')
  const browser = await three.page.context().browser()!.newBrowserCDPSession()
  browser.send('Browser.crash').catch(() => {})
  await expect.poll(() => count.innerText()).toBe('1/8')
  expect((await placesOf(one, thirdUid)).engine).toEqual([])
})

test('however fast somebody joins and leaves, all agree on where that has led', async () => {
  await talk(two, LOUNGE)
  await one.page.evaluate(
    async ({ clicks, channelIds }) => {
      for (let click = 0; click < clicks; click++) {
        const channelId = channelIds[click % channelIds.length]
        if (channelId) void window.kivoStore.dispatch('JOIN_VOICE_CHANNEL', { channelId })
        else void window.kivoStore.dispatch('QUIT_VOICE_CHANNEL')
        await new Promise((resolve) => setTimeout(resolve, Math.random() * 30))
      }
    },
    { clicks: CLICKS, channelIds: [idOf(CHAT), 0, idOf(LOUNGE)] },
  )
  await expect.poll(() => placesOf(one, firstUid)).toEqual(everywhere(CHAT))
  await talk(one, LOUNGE)
  await expect.poll(() => placesOf(one, firstUid)).toEqual(everywhere(LOUNGE))
  await expect.poll(() => hearsSomebody(one)).toBe(true)
  await quit(one)
  await expect.poll(() => placesOf(one, firstUid)).toEqual(everywhere())
  expect(await hearsSomebody(one)).toBe(false)
})
