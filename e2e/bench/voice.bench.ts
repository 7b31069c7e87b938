import type { Figure } from '../../dev/run/bench'
import { openKivo, type Client } from '../harness/kivo'
import { hearsSomebody, nextSound } from '../harness/sound'
import { channel, connection, microphone, openIsland } from '../harness/voice'
import { median } from './frames'

const LOUNGE = '挂机听歌'
const ROUNDS = 7

async function join({ page }: Client) {
  await channel(page, LOUNGE).dispatchEvent('dblclick')
  await connection(page).getByText('语音已连接').waitFor()
}
async function quit({ page }: Client) {
  await connection(page).getByRole('button', { name: '退出语音频道' }).click()
  await connection(page).waitFor({ state: 'detached' })
}

/** Joins, and gives the milliseconds from the click until the other one hears it. */
async function timeToSound(who: Client, other: Client): Promise<number> {
  while (await hearsSomebody(other));
  const heard = nextSound(other, 10_000)
  const clicked = who.page.evaluate(
    () => new Promise<number>((tell) => addEventListener('dblclick', () => tell(Date.now()), { once: true })),
  )
  await join(who)
  const time = (await heard) - (await clicked)
  await quit(who)
  return time
}

export const figures: Figure[] = [
  {
    name: 'the others hear who joins a voice channel, from the click on, against 1 s',
    limit: 1,
    async measure() {
      const kivo = await openKivo()
      try {
        const [one, two] = [await kivo.open('阿狸不熬夜'), await kivo.open('木木打野')]
        for (const client of [one, two]) {
          await openIsland(client.page)
          await join(client)
          await microphone(client.page).click()
        }
        // A test microphone is silent for its first half second, so this one stays in use from round to round.
        await two.page.evaluate(async () => {
          const microphone = await navigator.mediaDevices.getUserMedia({ audio: true })
          Object.assign(window, { microphone })
        })
        await quit(two)
        const times: number[] = []
        for (let round = 0; round < ROUNDS; round++) times.push(await timeToSound(two, one))
        return { felt: median(times), yardstick: 1000 }
      } finally {
        await kivo.close()
      }
    },
  },
]
