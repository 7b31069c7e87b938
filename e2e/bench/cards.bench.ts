import { setTimeout as wait } from 'node:timers/promises'
import type { Page } from 'playwright-core'
import type { Figure } from '../../dev/run/bench'
import { openKivo } from '../harness/kivo'

const BOT = 10_030
const CARDS = 100
const SECONDS = 4

/** Milliseconds between frames, at rest or while the list of messages scrolls up. */
const frames = (page: Page, step: number) =>
  page.evaluate(
    async ([duration, step]) => {
      const list = document.querySelector('[role="log"]')!
      const times: number[] = []
      const end = performance.now() + duration!
      while (performance.now() < end) {
        list.scrollTop -= step!
        times.push(await new Promise(requestAnimationFrame))
      }
      return (times.at(-1)! - times[0]!) / (times.length - 1)
    },
    [SECONDS * 1000, step],
  )

/** A card with text, buttons, a countdown and a picture. */
function cardOf(place: number, origin: string) {
  const picture = { type: 'image', src: `${origin}/picture/photo/${place % 10}.png` }
  const button = { name: '参加', color: 'green', click: { action: 'call_back' } }
  const components = [
    {
      type: 'section',
      text: { type: 'kivo-md', content: `第 ${place} 场，**八点** 集合` },
      accessory: picture,
    },
    { type: 'countdown', style: 'day', endTime: Date.now() + 90_000_000 },
    { type: 'button-group', elements: [button, button, button] },
    { type: 'list-selector', max: 2, elements: [{ name: '坦克' }, { name: '治疗' }] },
  ]
  return JSON.stringify({ title: '团本报名', theme: 'blue', components })
}

export const figures: Figure[] = [
  {
    name: `the time between frames while a channel with ${CARDS} cards scrolls, against rest`,
    limit: 1.1,
    async measure() {
      const kivo = await openKivo()
      try {
        const { origin } = kivo.service
        const order = (door: string, body: object) =>
          fetch(`${origin}/dev/${door}`, { method: 'POST', body: JSON.stringify(body) })
        const { page } = await kivo.open('阿狸不熬夜')
        const reply = await order('island', { channels: 1, members: 5, messages: 1 })
        const place = (await reply.json()) as { islandId: number; channelId: number }
        const lines = Array.from({ length: CARDS }, (_, number) => ({
          uid: BOT,
          type: 6,
          extra: { cardJson: cardOf(number, origin) },
        }))
        await order('say', { channelId: place.channelId, lines })
        await page.waitForFunction((path) => {
          if (!location.hash.endsWith(path)) location.hash = path
          return document.querySelectorAll('.kivo-card').length >= 20
        }, `/channel/${place.islandId}/${place.channelId}`)
        await wait(1000)
        return { yardstick: await frames(page, 0), felt: await frames(page, 60) }
      } finally {
        await kivo.close()
      }
    },
  },
]
