import { setTimeout as wait } from 'node:timers/promises'
import type { Page } from 'playwright-core'
import { encodeReaction } from '../../app/messaging/item/reaction-code'
import type { Figure } from '../../dev/run/bench'
import { openKivo } from '../harness/kivo'
import { frames, longestFrame, median, scrolling } from './frames'

const FRAME = 1000 / 60
const ROUNDS = 4
const MESSAGES = 60
const FLOOD_PER_SECOND = 500

interface Place {
  islandId: number
  channelId: number
}

type Kivo = Awaited<ReturnType<typeof openKivo>>

async function order<T>({ service }: Kivo, door: string, body: object): Promise<T> {
  const reply = await fetch(`${service.origin}/dev/${door}`, { method: 'POST', body: JSON.stringify(body) })
  return (await reply.json()) as T
}

async function withClient<T>(measure: (page: Page, kivo: Kivo) => Promise<T>): Promise<T> {
  const kivo = await openKivo()
  try {
    return await measure((await kivo.open('阿狸不熬夜')).page, kivo)
  } finally {
    await kivo.close()
  }
}

async function openChannel(page: Page, { islandId, channelId }: Place) {
  // A client that has just started still goes to the channel of last time.
  await page.waitForFunction((path) => {
    if (!location.hash.endsWith(path)) location.hash = path
    return document.querySelectorAll('.msg-item').length >= 50
  }, `/channel/${islandId}/${channelId}`)
  await wait(1000)
}

/** Notes for each live message the milliseconds from its arrival until the frame with it is painted. */
const watchArrivals = (page: Page) =>
  page.evaluate(() => {
    const root = document.querySelector('#root') as unknown as {
      __vue_app__: { config: { globalProperties: { $bus: { $emit: (...event: unknown[]) => void } } } }
    }
    const bus = root.__vue_app__.config.globalProperties.$bus
    const emit = bus.$emit.bind(bus)
    const times: number[] = []
    Object.assign(window, { arrivalTimes: times })
    bus.$emit = (...event) => {
      const start = performance.now()
      emit(...event)
      if (event[0] !== 'MQTT_CHANNEL_MESSAGE_ARRIVED') return
      requestAnimationFrame(() => {
        const { port1, port2 } = new MessageChannel()
        port1.onmessage = () => times.push(performance.now() - start)
        port2.postMessage(undefined)
      })
    }
  })

/** The times of a series of messages. */
async function arrivals(page: Page, kivo: Kivo, { channelId }: Place): Promise<number[]> {
  await page.evaluate(() => (window as unknown as { arrivalTimes: number[] }).arrivalTimes.splice(0))
  for (let place = 0; place < MESSAGES; place++) {
    await order(kivo, 'say', { channelId, lines: [{ uid: 10_002, content: `缺两个输出一个治疗 ${place}` }] })
    await wait(20 + Math.random() * FRAME)
  }
  await wait(100)
  return page.evaluate(() => (window as unknown as { arrivalTimes: number[] }).arrivalTimes)
}

async function flood(kivo: Kivo, { islandId, channelId }: Place, isOver: () => boolean) {
  const BATCHES = 50
  let ids = 9n * 10n ** 18n
  while (!isOver()) {
    const items = Array.from({ length: FLOOD_PER_SECOND / BATCHES }, () => ({
      baseType: 3,
      subType: 2,
      msg: {
        ids: String(++ids),
        uid: 10_002,
        type: 1,
        ver: 4,
        content: '别的频道也很热闹',
        islandId,
        islandChannelId: channelId + 1 + Number(ids % 20n),
        createTime: Date.now(),
      },
    }))
    void order(kivo, 'publish', { islandId, items })
    await wait(1000 / BATCHES)
  }
}

const BURST = 1000

/** Milliseconds of the longest pause while many messages come at once, and from the first row to the last one. */
const burst = () =>
  withClient(async (page, kivo) => {
    const place = await order<Place>(kivo, 'island', { channels: 40, members: 50, messages: 100 })
    await openChannel(page, place)
    const times = page.evaluate(async (last) => {
      const newest = () => document.querySelector('[role="log"] .msg-item:last-of-type')?.textContent ?? ''
      const frame = () => new Promise<number>(requestAnimationFrame)
      while (!newest().includes('句，共')) await frame()
      const start = performance.now()
      let previous = start
      let pause = 0
      while (!newest().includes(last)) {
        const now = await frame()
        pause = Math.max(pause, now - previous)
        previous = now
      }
      return { pause, whole: performance.now() - start }
    }, `第 ${BURST} 句，`)
    const lines = Array.from({ length: BURST }, (_, place) => ({
      uid: 10_002 + (place % 3),
      content: `第 ${place + 1} 句，共 ${BURST} 句`,
    }))
    await order(kivo, 'say', { channelId: place.channelId, lines })
    return times
  })

const LONG = 120

/** Opens a channel and scrolls up until all its messages are there. */
async function openWhole(page: Page, kivo: Kivo): Promise<Place> {
  const place = await order<Place>(kivo, 'island', { channels: 1, members: 50, messages: LONG })
  await openChannel(page, place)
  await page.waitForFunction((count) => {
    document.querySelector('[role="log"]')!.scrollTop = 0
    return document.querySelectorAll('.msg-item').length >= count
  }, LONG)
  await wait(1000)
  return place
}

const REACTIONS = 50

/** The longest frame until so many messages are there, after going to a place or so near to the list's upper end. */
const pauseUntil = (page: Page, count: number, place: string | number) =>
  page.evaluate(
    async ({ count, place }) => {
      const frame = () => new Promise<number>(requestAnimationFrame)
      const hasCome = () => document.querySelectorAll('.msg-item').length >= count
      let previous = await frame()
      let pause = 0
      if (typeof place === 'string') location.hash = place
      else document.querySelector('[role="log"]')!.scrollTop = place
      // A frame is as long as the next one tells.
      for (let rest = 2; rest > 0; rest -= Number(hasCome())) {
        const now = await frame()
        pause = Math.max(pause, now - previous)
        previous = now
      }
      return pause
    },
    { count, place },
  )

/** The pauses while a channel opens in which each message has many reactions, and while its older pages come. */
async function readBack(page: Page, kivo: Kivo) {
  const { islandId, channelId } = await order<Place>(kivo, 'island', { channels: 1, members: 3, messages: 0 })
  const reactionList = Array.from({ length: REACTIONS }, (_, place) => ({
    reaction: encodeReaction(String.fromCodePoint(0x1f600 + place)),
    count: place + 1,
  }))
  const lines = Array.from({ length: 200 }, (_, place) => ({
    uid: 10_002 + (place % 3),
    content: `第 ${place + 1} 句`,
    extra: { cmtReaction: { reactionList } },
  }))
  await order(kivo, 'say', { channelId, lines })
  const opening = await pauseUntil(page, 50, `/channel/${islandId}/${channelId}`)
  const pauses: number[] = []
  for (const count of [100, 150, 200]) {
    // Just out of reach of the next page, so that the way there is painted.
    await page.evaluate(() => void (document.querySelector('[role="log"]')!.scrollTop = 1300))
    await wait(1000)
    pauses.push(await pauseUntil(page, count, 700))
  }
  return { felt: median(pauses), yardstick: opening }
}

export const figures: Figure[] = [
  {
    name: `the longest frame while ${LONG} messages scroll by, against a frame at rest`,
    limit: 1.5,
    measure: () =>
      withClient(async (page, kivo) => {
        await openWhole(page, kivo)
        return scrolling(page, '[role="log"]', 60)
      }),
  },
  {
    name: `the longest pause while older messages with ${REACTIONS} reactions each come, against opening with such`,
    limit: 0.5,
    measure: () => withClient(readBack),
  },
  {
    name: `the longest pause while ${BURST} messages arrive at once, against 0.1 s`,
    limit: 1,
    measure: async () => ({ felt: (await burst()).pause, yardstick: 100 }),
  },
  {
    name: `the last of ${BURST} messages that arrive at once is shown, against 2 s`,
    limit: 0.35,
    measure: async () => ({ felt: (await burst()).whole, yardstick: 2000 }),
  },
  {
    name: 'a live message stands on the screen, against one frame',
    limit: 0.55,
    measure: () =>
      withClient(async (page, kivo) => {
        const place = await order<Place>(kivo, 'island', { channels: 40, members: 50, messages: 10_000 })
        await watchArrivals(page)
        await openChannel(page, place)
        // A client that has just started has other things to do as well.
        for (let round = 1; round < ROUNDS; round++) await arrivals(page, kivo, place)
        return { felt: median(await arrivals(page, kivo, place)), yardstick: FRAME }
      }),
  },
  {
    name: `the same for somebody who has read back through ${LONG}, against one frame`,
    limit: 0.55,
    measure: () =>
      withClient(async (page, kivo) => {
        await watchArrivals(page)
        const place = await openWhole(page, kivo)
        for (let round = 1; round < ROUNDS; round++) await arrivals(page, kivo, place)
        return { felt: median(await arrivals(page, kivo, place)), yardstick: FRAME }
      }),
  },
  {
    name: `the longest frame while ${FLOOD_PER_SECOND} messages a second come in other channels, against one at rest`,
    limit: 1.5,
    measure: () =>
      withClient(async (page, kivo) => {
        const place = await order<Place>(kivo, 'island', { channels: 40, members: 50, messages: 100 })
        await openChannel(page, place)
        const yardstick = median(await frames(page))
        let isOver = false
        const flooding = flood(kivo, place, () => isOver)
        const felt = await longestFrame(() => frames(page))
        isOver = true
        await flooding
        return { felt, yardstick }
      }),
  },
]
