import { basename, join } from 'node:path'
import { isDeepStrictEqual } from 'node:util'
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { root } from '../../dev/desktop/root'
import { PERMISSION } from '../../dev/service/codes'
import { hex } from '../../dev/service/permissions'
import { keeps, startKivo } from '../harness'
import { nextSound } from '../harness/sound'
import { knownTo, shownIn, type View } from './agreement'
import { acts, FLOWER, go, habits, POINTS, THIRSTY, tidy, type Person, type Place } from './people'
import { createTroubles, LONGEST_WORK_MS } from './troubles'

/**
 * People write, talk, react, pay, move and rename while connections are cut and answers are late, torn or no answers at
 * all. In the end each client shows what the service has, each voice engine does what the service allows, no word is
 * lost, and what a client says of a payment is true.
 *
 * A seed always gives the same acts in the same order; how they meet depends on the machine. `KIVO_ROUNDS` rounds are
 * played from `KIVO_SEED` on, with `KIVO_PEOPLE` clients.
 */
const { KIVO_ROUNDS = '2', KIVO_SEED = '1', KIVO_PEOPLE = '2' } = process.env
const NAMES = ['阿狸不熬夜', '木木打野', '七海Nana'].slice(0, Number(KIVO_PEOPLE))
const ACTS = 6
const ROUND_MS = 300_000
const AGREEMENT_MS = 45_000
/** The test microphones beep more often than that. */
const BEEP_MS = 600

const wait = (ms: number) => new Promise((done) => setTimeout(done, ms))

/** Numbers from 0 to 1, the same for the same seed. */
function randomFrom(seed: number) {
  let state = seed
  return () => {
    state = (state + 0x6d2b79f5) | 0
    let bits = Math.imul(state ^ (state >>> 15), 1 | state)
    bits = (bits + Math.imul(bits ^ (bits >>> 7), 61 | bits)) ^ bits
    return ((bits ^ (bits >>> 14)) >>> 0) / 4_294_967_296
  }
}

const kivo = await startKivo()
const { accountOf, callerOf, door } = kivo

/** On a desktop the client's own files are at hand whatever becomes of the network. */
async function open(nickName: string, profile?: string) {
  const client = await kivo.open(nickName, profile)
  await client.page.context().route('http://app.localhost/assets/*', (route) => {
    const path = join(root, 'dist/ui/assets', basename(route.request().url()))
    return route.fulfill({ path })
  })
  // Whoever is told or asked something by a manager answers before going on.
  const answer = client.page.getByRole('button', { name: /^(退出频道|留在这里|解除静音)$/ }).first()
  // What an act has opened by itself may lie over it.
  const press = () => answer.dispatchEvent('click').catch(() => {})
  await client.page.addLocatorHandler(answer, press, { noWaitAfter: true })
  return client
}

const people = await Promise.all(
  NAMES.map(async (nickName): Promise<Person> => ({
    uid: accountOf(nickName).uid,
    nickName,
    client: await open(nickName),
    ask: callerOf(nickName),
    written: [],
    told: { gifts: [], points: [], comments: [] },
  })),
)
const owner = people[0]!
/** Somebody without a client. */
const stranger = callerOf('老K')
const neighbourOf = (person: Person) => people[(people.indexOf(person) + 1) % people.length]!

async function addIsland(channels: number) {
  const size = { channels, members: 4, messages: 3 }
  const { islandId, channelId } = await door('island', size)
  for (const ask of [stranger, ...people.map((person) => person.ask)]) {
    await ask(`/island/v4/islands/${islandId}/join`)
  }
  return { islandId, channelId }
}

async function build(seed: number): Promise<Place> {
  const away = await addIsland(2)
  const { islandId, channelId } = await addIsland(4)
  const { ask } = owner
  const currency = { pointName: '云币', enabledTransfer: 1, tfFeePercent: 0, cmdChannelId: channelId }
  await ask('/kivo/points/open', { islandId, ...currency })
  for (const { uid: memberUid } of people) {
    await ask('/kivo/points/member/change-points', { islandId, points: '500', memberUid })
  }
  const posts = await ask<{ channel: { id: number } }>(`/island/v4/islands/${islandId}/channels/create`, {
    title: '帖子',
    type: 4,
  })
  const role = await ask<{ role: { id: number } }>(`/island/v3/islands/${islandId}/roles/create`, {
    title: '主播',
    permission: hex(PERMISSION.SPEAK),
  })
  const voices = await Promise.all(
    ['开黑', '休息'].map((title) =>
      ask<{ channel: { id: number } }>(`/island/v4/islands/${islandId}/channels/create`, { title, type: 2 }),
    ),
  )
  const { data } = await ask<{ article: { ids: string } }>('/g/v1/article/publish', {
    channelId: posts.data.channel.id,
    title: `${seed}号帖子`,
    richContent: '<p>求带路</p>',
  })
  await door('say', { channelId, lines: [{ uid: accountOf('柚子汽水').uid, content: THIRSTY }] })
  return {
    islandId,
    channelIds: [0, 1, 2, 3].map((place) => channelId + place),
    roleId: role.data.role.id,
    voiceIds: voices.map(({ data }) => data.channel.id),
    postId: data.article.ids,
    elsewhere: `/channel/${away.islandId}/${away.channelId}`,
  }
}

/** How often the service has done for somebody what must not be done twice, and what is left to pay with. */
async function countDone({ ask, uid }: Person, { islandId, postId }: Place) {
  const listed = async (path: string, fields: Record<string, string | number>) =>
    (await ask<{ list: { direction?: number; uid?: number }[] }>(path, { size: 1000, ...fields })).data.list
  const transfers = { islandId, type: 2, memberUid: uid, bizType: 62 }
  const [bills, points, comments, wallet, account] = await Promise.all([
    listed('/pay/account/bill/page', { type: 1 }),
    listed('/kivo/points/account/bill/flow', transfers),
    listed(`/islandArticle/article/${postId}/comment/list/web`, { p: 1 }),
    ask<{ bellBalance: number }>('/pay/user/account'),
    ask<{ balance: number }>('/kivo/points/account/info', { islandId, memberUid: uid }),
  ])
  return {
    done: {
      gifts: bills.length,
      points: points.filter(({ direction }) => direction === 2).length,
      comments: comments.filter((comment) => comment.uid === uid).length,
    },
    held: { bells: wallet.data.bellBalance, points: Number(account.data.balance) },
  }
}

/** Ends a client at once, and starts it again. */
async function restart(person: Person) {
  const { kill, ended, profile } = person.client
  kill()
  await ended
  person.client = await open(person.nickName, profile)
}

async function live(me: Person, place: Place, random: () => number, log: string[]) {
  const pick = <T>(list: readonly T[]) => list[Math.floor(random() * list.length)]!
  let texts = 0
  const newText = () => `${place.islandId}号${me.nickName}说${++texts}`
  const scene = { me, other: neighbourOf(me), place, newText, pick, restart }
  // What goes out while everything comes back is lost most easily: a word, or that something was read.
  const last = pick([
    ['visit', 'write'],
    ['write', 'visit'],
    ['write', 'leave'],
  ])
  for (const name of ['call', ...Array.from({ length: ACTS }, () => pick(habits)), 'call', ...last]) {
    log.push(`${me.nickName} ${name}`)
    // What the trouble keeps out of reach is left.
    await acts[name]!(scene).catch((error: Error) => log.push(`  ${name}: ${error.message.split('\n')[0]}`))
    await tidy(me)
    await wait(random() * 200)
  }
}

/** A message that went out late stays where its author wrote it until the place is loaded again. */
const inAnyOrder = (view: View): View => ({ ...view, messages: view.messages.toSorted() })

/** Whom the service has refused an island goes away and comes again. */
async function comeBack(page: Page) {
  const away = page.getByRole('button', { name: '回到发现页' }).filter({ visible: true })
  if (!(await away.count())) return
  const path = await page.evaluate(() => location.hash.slice(1))
  // The button may go by itself before a click reaches it.
  await go(page, '/channel/discover')
  await away.waitFor({ state: 'hidden' })
  await go(page, path)
}

/** What the service has refused comes only when somebody asks for it again; everything else has come by itself. */
async function askAgain(page: Page) {
  const failed = page.getByRole('log').getByRole('button', { name: '重试' }).filter({ visible: true })
  for (const button of await failed.all()) await button.click({ timeout: 1000 }).catch(() => {})
}

/** What the person's voice engine does. */
async function soundOf({ uid, client }: Person) {
  const speakers = (await (await fetch(`${kivo.service.origin}/dev/speakers`)).json()) as number[]
  return { speaks: speakers.includes(uid), hears: (await nextSound(client, BEEP_MS)) > 0 }
}

/** Waits until the client shows what the service has, and its voice engine does what follows from that. */
async function agree(person: Person, place: string, compared = (view: View) => view) {
  const { page } = person.client
  const end = Date.now() + AGREEMENT_MS
  let shown: object = {}
  let known: object = { isAsked: false }
  while (!isDeepStrictEqual(shown, known) && Date.now() < end) {
    const failed = page.getByRole('button', { name: '发送失败，点击重新发送' }).filter({ visible: true })
    for (const button of await failed.all()) await button.click({ timeout: 1000 }).catch(() => {})
    await comeBack(page)
    if (Date.now() > end - AGREEMENT_MS / 3) await askAgain(page)
    await wait(100)
    shown = compared({ ...(await shownIn(page)), ...(await soundOf(person)) })
    known = compared(await knownTo(person))
  }
  expect(shown, `${person.nickName} at ${place}`).toEqual(known)
}

/** Looks into each place where something was written. */
async function lookAround(person: Person, { islandId, channelIds, elsewhere }: Place) {
  const channels = channelIds.map((id) => `/channel/${islandId}/${id}`)
  for (const path of [`/channel/chat/${neighbourOf(person).uid}`, elsewhere, ...channels]) {
    await go(person.client.page, path)
    // Who comes back from an island finds the last chat as it was.
    await agree(person, path, path.includes('/chat/') ? inAnyOrder : undefined)
  }
}

type Counts = Awaited<ReturnType<typeof countDone>>

/** What was done is what the clients said, and has cost what it costs. */
function checkMoney(before: Counts[], after: Counts[]) {
  const done = after.map((now, number) => {
    const old = before[number]!.done
    return {
      gifts: now.done.gifts - old.gifts,
      points: now.done.points - old.points,
      comments: now.done.comments - old.comments,
    }
  })
  for (const [number, person] of people.entries()) {
    const own = done[number]!
    const told = Object.entries(person.told).map(([kind, ends]) => {
      const count = (end: string) => ends.filter((one) => one === end).length
      const most = count('done') + count('unknown')
      return [kind, Math.max(count('done'), Math.min(own[kind as keyof typeof own], most))]
    })
    expect(own, `what ${person.nickName} was told`).toEqual(Object.fromEntries(told))

    const { bells, points } = before[number]!.held
    const givers = done.filter((_, giver) => neighbourOf(people[giver]!) === person)
    const received = givers.reduce((sum, giver) => sum + giver.points, 0)
    expect(after[number]!.held, `what ${person.nickName} has left`).toEqual({
      bells: bells - own.gifts * FLOWER,
      points: points + (received - own.points) * POINTS,
    })
  }
}

/** The texts of all messages here and between the people. */
async function readAll({ islandId, channelIds, voiceIds, elsewhere }: Place): Promise<string[]> {
  type Page = { list: { ids?: string; id?: string; content: string }[] }
  const channels = [...channelIds, ...voiceIds, elsewhere.split('/').at(-1)!].map((id) =>
    owner.ask<Page>(`/island/v3/channels/${id}/messages`, { islandId, size: 1000 }),
  )
  const chats = people.map(async (person) => {
    const { data } = await person.ask<{ conversationId: number }>('/message/conversationId', {
      otherUid: neighbourOf(person).uid,
    })
    return person.ask<Page>('/message/v2/messages', { ...data, size: 1000 })
  })
  const messages = (await Promise.all([...channels, ...chats])).flatMap(({ data }) => data.list)
  return [...new Map(messages.map(({ ids, id, content }) => [ids ?? id, content])).values()]
}

async function play(seed: number) {
  const place = await build(seed)
  const before = await Promise.all(people.map((person) => countDone(person, place)))
  for (const person of people) {
    Object.assign(person, { written: [], told: { gifts: [], points: [], comments: [] } })
    await go(person.client.page, `/channel/${place.islandId}/${place.channelIds[0]}`)
    await person.client.page.getByText(THIRSTY).waitFor()
  }

  const log: string[] = []
  const random = randomFrom(seed * 10)
  const troubles = createTroubles({ order: door, people, owner, stranger, place, random, log })
  const lives = people.map((person, number) => live(person, place, randomFrom(seed * 10 + 1 + number), log))
  await troubles.during(Promise.all(lives))
  await troubles.end()
  const calm = Date.now()

  try {
    // Opening a place again would mend what is wrong in it, and so may the next message.
    await Promise.all(people.map((person) => agree(person, 'the last place', inAnyOrder)))
    // Whoever is silenced by a manager closes the microphone, wherever they look, and doesn't talk unawares afterwards.
    for (const isSilent of [true, false]) {
      await troubles.silence(isSilent)
      const place = `the last place, ${isSilent ? 'silenced' : 'free to speak'}`
      await Promise.all(people.map((person) => agree(person, place, inAnyOrder)))
    }
    await troubles.talk()
    await Promise.all(people.map((person) => agree(person, 'the last place, after others wrote', inAnyOrder)))
    await Promise.all(people.map((person) => lookAround(person, place)))
    const texts = await readAll(place)
    for (const { written, client } of people) {
      for (const text of written) {
        const times = texts.filter((one) => one === text).length
        // Who is led elsewhere before pressing Enter finds the words where they were typed, and they can be sent again.
        const isKept = !times && (await keeps(client.page, text))
        expect(isKept ? 1 : times, text).toBe(1)
      }
    }
    await wait(calm + LONGEST_WORK_MS - Date.now())
    checkMoney(before, await Promise.all(people.map((person) => countDone(person, place))))
  } catch (error) {
    const told = people.map((person) => `${person.nickName} ${JSON.stringify(person.told)}`)
    const { message, expected, actual } = error as { message: string; expected?: unknown; actual?: unknown }
    const difference = [JSON.stringify({ expected }), JSON.stringify({ actual })]
    console.log([seed, ...log, ...told, message, ...difference].join('\n'))
    throw error
  }
}

test.each(Array.from({ length: Number(KIVO_ROUNDS) }, (_, round) => Number(KIVO_SEED) + round))(
  'whatever breaks, everybody sees the same in the end: %i',
  { timeout: ROUND_MS },
  play,
)
