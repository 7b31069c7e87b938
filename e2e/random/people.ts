import type { Locator, Page } from 'playwright-core'
import { expect } from 'vitest'
import type { createCaller } from '../../dev/service/caller'
import type { Client } from '../harness'
import { connection, microphone } from '../harness/voice'

/** What a client said of something that must not be done twice. */
export type Told = 'done' | 'not done' | 'unknown'

/** Somebody at a client, and what that said of each payment and comment. */
export interface Person {
  uid: number
  nickName: string
  client: Client
  ask: ReturnType<typeof createCaller>
  written: string[]
  told: Record<'gifts' | 'points' | 'comments', Told[]>
}

export interface Place {
  islandId: number
  channelIds: number[]
  voiceIds: number[]
  /** Who has it may speak, whatever the others may. */
  roleId: number
  postId: string
  /** A channel of another island. */
  elsewhere: string
}

export interface Scene {
  me: Person
  other: Person
  place: Place
  /** A text that was never written before. */
  newText: () => string
  pick: <T>(list: readonly T[]) => T
  restart: (person: Person) => Promise<void>
}

export const THIRSTY = '谁来请我喝水'
/** What is paid at a time: a flower in hundredths of a bell, and points. */
export const FLOWER = 100
export const POINTS = 10
const PATIENCE = { timeout: 5000 }
/** When its answer gets lost, a payment takes as long as the client looks for its trace. */
const PAYMENT_PATIENCE = { timeout: 120_000 }

export const go = (page: Page, path: string): Promise<void> =>
  page.evaluate((path) => void (location.hash = path), path)

const input = (place: Page | Locator) =>
  place.getByRole('textbox', { name: '说点什么' }).filter({ visible: true }).first()

/** Presses a button, waits until that has ended, and gives what the client said of it. */
async function outcomeOf(
  page: Page,
  press: () => Promise<void>,
  ended: () => Promise<boolean>,
): Promise<Told> {
  type Listener = typeof globalThis & { toasts: string[] }
  await page.evaluate(() => void (globalThis as Listener).toasts.splice(0))
  await press()
  if (await ended()) return 'done'
  const toasts = await page.evaluate(() => (globalThis as Listener).toasts)
  return toasts.some((text) => text.includes('无法确认是否成功')) ? 'unknown' : 'not done'
}

/** The dialog of a payment closes when that is done, else its button can be pressed again. */
const pay = (page: Page, dialog: Locator, button: Locator) =>
  outcomeOf(
    page,
    () => button.click(),
    async () => {
      const state = async () => {
        const look = await button.getAttribute('class', { timeout: 500 }).catch(() => undefined)
        if (look === undefined) return (await dialog.count()) ? 'moving' : 'done'
        return look?.includes('loading') ? 'busy' : 'ready'
      }
      await expect.poll(state, PAYMENT_PATIENCE).toMatch(/done|ready/)
      return (await state()) === 'done'
    },
  )

/** Everything that people do at a client. What can't be reached while the service is in trouble is left. */
export const acts: Record<string, (scene: Scene) => Promise<void>> = {
  async write({ me: { client, written }, newText }) {
    const { page } = client
    const field = input(page)
    if (!(await field.isVisible())) return
    const text = newText()
    await field.click(PATIENCE)
    await page.keyboard.insertText(text)
    // Where the view has changed under their hands, people see that nothing stands there.
    if (!(await field.textContent(PATIENCE))?.includes(text)) return
    written.push(text)
    await page.keyboard.press('Enter')
  },

  visit: ({ me: { client }, place: { islandId, channelIds }, pick }) =>
    go(client.page, `/channel/${islandId}/${pick(channelIds)}`),

  chat: ({ me, other }) => go(me.client.page, `/channel/chat/${other.uid}`),

  leave: ({ me: { client }, place }) => go(client.page, place.elsewhere),

  discover: ({ me }) => go(me.client.page, '/channel/discover'),

  async call({ me: { client }, place: { islandId, channelIds, voiceIds } }) {
    const { page } = client
    await go(page, `/channel/${islandId}/${channelIds[0]}`)
    await page.locator(`[data-id="${voiceIds[0]}"] .title`).dblclick(PATIENCE)
    await connection(page).getByText('语音已连接').waitFor(PATIENCE)
    const own = microphone(page)
    if ((await own.getAttribute('aria-pressed')) === 'false') await own.click(PATIENCE)
  },

  hang_up: ({ me: { client } }) =>
    connection(client.page).getByRole('button', { name: '退出语音频道' }).click(PATIENCE),

  microphone: ({ me }) => microphone(me.client.page).click(PATIENCE),

  speaker: ({ me }) => me.client.page.getByRole('button', { name: '扬声器', exact: true }).click(PATIENCE),

  async react({ me: { client } }) {
    await client.page.locator('.reactions [aria-pressed]').filter({ visible: true }).first().click(PATIENCE)
  },

  async gift({ me: { client, told }, place: { islandId, channelIds } }) {
    const { page } = client
    await go(page, `/channel/${islandId}/${channelIds[0]}`)
    await page.getByText(THIRSTY).click({ ...PATIENCE, button: 'right' })
    await page.getByRole('menuitem', { name: '赠礼' }).click(PATIENCE)
    const panel = page.getByRole('dialog', { name: '为Ta赠礼' })
    await panel.getByRole('radio', { name: '小花' }).click(PATIENCE)
    told.gifts.push(await pay(page, panel, panel.locator('.send')))
  },

  async points({ me: { client, told }, other, place: { islandId, channelIds } }) {
    const { page } = client
    await go(page, `/channel/${islandId}/${channelIds[0]}`)
    const member = page.getByRole('listitem', { name: other.nickName, exact: true })
    await member.click({ ...PATIENCE, button: 'right' })
    await page.getByRole('menuitem', { name: /转账$/ }).click(PATIENCE)
    const dialog = page.getByRole('dialog', { name: /转账$/ })
    await dialog.getByRole('textbox').fill(String(POINTS), PATIENCE)
    told.points.push(await pay(page, dialog, dialog.locator('.button.primary')))
  },

  async comment({ me: { client, told }, place, newText }) {
    const { page } = client
    await page.evaluate((articleId) => {
      interface Root {
        __vue_app__: {
          config: { globalProperties: { $bus: { $emit: (name: string, post: object) => void } } }
        }
      }
      const root = document.querySelector('#root') as unknown as Root
      const post = { type: 1, articleId }
      root.__vue_app__.config.globalProperties.$bus.$emit('EVENTBUT_OPEN_POPUP_QUICK_VIEW', post)
    }, place.postId)
    const view = page.locator('.quick-view')
    const field = input(view)
    await field.fill(newText(), PATIENCE)
    const send = view.getByRole('button', { name: '评论', exact: true }).first()
    const ended = async () => {
      await expect.poll(() => send.getAttribute('class'), PAYMENT_PATIENCE).not.toContain('loading')
      return (await field.textContent()) === ''
    }
    told.comments.push(await outcomeOf(page, () => send.click(), ended))
  },

  restart: ({ me, restart }) => restart(me),
}

/** How people spend their time. */
export const habits = Object.entries({
  write: 5,
  visit: 3,
  chat: 3,
  leave: 2,
  discover: 1,
  call: 3,
  hang_up: 1,
  microphone: 3,
  speaker: 1,
  react: 2,
  gift: 3,
  points: 3,
  comment: 3,
  restart: 1,
}).flatMap(([name, times]) => Array<string>(times).fill(name))

/** Closes whatever an act has left open over the page. */
export async function tidy({ client: { page } }: Person): Promise<void> {
  for (let layers = 0; layers < 5; layers++) {
    if (!(await page.locator('[role=dialog], [role=menu], .quick-view').filter({ visible: true }).count()))
      return
    await page.keyboard.press('Escape')
    await page.waitForTimeout(100)
  }
}
