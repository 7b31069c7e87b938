import { VOICE_PATTERN } from '@/core/constants'
import type { createCaller } from '../../dev/service/caller'
import { PERMISSION } from '../../dev/service/codes'
import { hex, MEMBER_PERMISSION } from '../../dev/service/permissions'
import type { Person, Place } from './people'

interface Options {
  order: (door: string, body: object) => Promise<unknown>
  people: Person[]
  owner: Person
  /** Somebody without a client. */
  stranger: ReturnType<typeof createCaller>
  place: Place
  random: () => number
  log: string[]
}

/** Between two troubles; they go on for as long as somebody is busy at a client, but not for ever. */
const PAUSE_MS = 600
const LONGEST_TROUBLE_MS = 60_000
const MONEY = [
  '/pay/transfer/reward',
  '/kivo/points/member/transfer-points',
  '/islandArticle/article/{articleId}/comment/publish',
]
const READ_MARKS = ['/island/channel/{channelId}/@me/message/read', '/message/v2/sync-conversation-read']
/** The calls on which words, money and lists depend. */
const CALLS = [
  '*',
  ...MONEY,
  '/island/v{ver}/channels/{channelId}/messages/send',
  '/message/sendV2',
  '/island/v3/channels/{channelId}/messages',
  '/message/v2/messages',
  '/message/v2/conversations',
  '/island/v3/islands/{islandId}',
  '/island/v5/islands/channels',
  '/g/v1/island/web/members',
  ...READ_MARKS,
  ...READ_MARKS,
]
/** What can happen to the next calls of one person. */
const FAULTS = [
  { drop: true },
  { instead: 'nothing' },
  { instead: 'half' },
  { instead: 'page' },
  { instead: 'blank' },
  { delayMs: 1500 },
  { lateMs: 1500 },
  { status: -1 },
]
/** What can happen to a payment that the service has taken, or is still going to. */
const LONG_WORK = [2000, 15_000]
export const LONGEST_WORK_MS = Math.max(...LONG_WORK)
const LOST_ANSWERS = [{ instead: 'nothing' }, { instead: 'half' }, ...LONG_WORK.map((workMs) => ({ workMs }))]

const wait = (ms: number) => new Promise((done) => setTimeout(done, ms))

/** What happens around the people at their clients: others write, move and rename, and the network fails. */
export function createTroubles({ order, people, owner, stranger, place, random, log }: Options) {
  const { islandId, channelIds, voiceIds, roleId } = place
  const pick = <T>(list: readonly T[]): T => list[Math.floor(random() * list.length)]!
  const running: Promise<unknown>[] = []
  let texts = 0

  /** Something that lasts a while. */
  const last = (begin: () => Promise<unknown>, end: () => Promise<unknown>) => {
    const ms = 300 + random() * 2500
    running.push(
      begin()
        .then(() => wait(ms))
        .then(end)
        .catch(() => {}),
    )
  }
  const say = (channelId: number) =>
    stranger(`/island/v4/channels/${channelId}/messages/send`, {
      type: 1,
      content: `老K说${++texts}`,
      tk: `${islandId} ${texts}`,
    })
  const whisper = ({ uid: toUid }: Person) =>
    stranger('/message/sendV2', {
      toUid,
      chatMsgType: 1,
      content: `悄悄话${++texts}`,
      tk: `${islandId} ${texts}`,
    })
  const newest = async () => {
    const { data } = await stranger<{ list: { ids: string; uid: number }[] }>(
      `/island/v3/channels/${channelIds[0]}/messages`,
    )
    return data.list
  }

  const changeOf = (channelId: number) => `/island/v4/islands/${islandId}/channels/${channelId}/update`
  /** What managers do with those who talk. It changes nothing for somebody who isn't in that channel. */
  const manage = () => {
    const [{ uid }, channelId, otherId] = [pick(people), pick(voiceIds), pick(voiceIds)]
    const island = `/island/v3/islands/${islandId}`
    const right = `${island}/channels/${channelId}/user/${uid}/permissions/speak`
    const [path, fields = {}] = pick<[path: string, fields?: Record<string, string | number>]>([
      [right, { type: 0 }],
      [right, { type: 1 }],
      [`${island}/members/${uid}/roles/${roleId}/grant`],
      [`${island}/members/${uid}/roles/${roleId}/revoke`],
      [`${island}/update/permission`, { permission: hex(MEMBER_PERMISSION) }],
      [`${island}/update/permission`, { permission: hex(MEMBER_PERMISSION & ~PERMISSION.SPEAK) }],
      [changeOf(channelId), { voicePattern: VOICE_PATTERN.FREE }],
      [changeOf(channelId), { voicePattern: VOICE_PATTERN.MEETING }],
      [`/island/v4/channels/${channelId}/voice/invite/users/${uid}/mic-sort`, { directUp: 1 }],
      [`/island/v4/channels/${channelId}/voice/invite/mic`, { userId: uid }],
      [`/island/v4/islands/${islandId}/voice/move/users/${uid}/channels/${otherId}/apply`],
      [`/island/v3/channels/${channelId}/voice/users/${uid}/kick`],
    ])
    log.push(`${path} ${JSON.stringify(fields)}`)
    return owner.ask(path, fields)
  }

  const events: Record<string, () => unknown> = {
    say: () => say(pick(channelIds)),
    whisper: () => whisper(pick(people)),
    react: async () =>
      stranger(`/island/v3/messages/${pick(await newest()).ids}/reactions/create`, {
        reaction: encodeURI('👍'),
      }),
    withdraw: async () => {
      const own = (await newest()).filter(({ uid }) => uid === 10_004)
      if (own.length) await stranger(`/island/v3/channels/${channelIds[0]}/messages/${pick(own).ids}/delete`)
    },
    rename: () => owner.ask(changeOf(pick(channelIds)), { title: `新名字${++texts}` }),
    move: () => {
      const list = [...channelIds].sort(() => random() - 0.5).map((id) => ({ type: 1, id }))
      const sortConfigJson = JSON.stringify({ list: [{ groupId: 0, list }] })
      return owner.ask(`/island/v3/islands/${islandId}/config/sort/update`, { sortConfigJson })
    },
    rename_member: () =>
      owner.ask(`/island/v3/islands/${islandId}/members/${pick(people).uid}/update/nickname`, {
        nickName: `外号${++texts}`,
      }),
    manage,
    leave: () => stranger(`/island/v3/islands/${islandId}/leave`),
    join: () => stranger(`/island/v4/islands/${islandId}/join`),
    fault: () => {
      const times = 1 + Math.floor(random() * 3)
      const fault = { path: pick(CALLS), uid: pick(people).uid, times, ...pick(FAULTS) }
      log.push(JSON.stringify(fault))
      return order('fault', fault)
    },
    lose_answer: () => {
      const fault = { path: pick(MONEY), uid: pick(people).uid, ...pick(LOST_ANSWERS) }
      log.push(JSON.stringify(fault))
      return order('fault', fault)
    },
    cut: () => {
      const { uid } = pick(people)
      last(
        () => order('cut', { uid, isDown: true }),
        () => order('cut', { uid, isDown: false }),
      )
    },
    unplug: () => {
      const { client } = pick(people)
      const context = client.page.context()
      last(
        () => context.setOffline(true),
        () => context.setOffline(false),
      )
    },
  }
  /** The network fails as often as everything else happens. */
  const names = [
    ...Object.keys(events),
    ...Array<string>(6).fill('fault'),
    ...Array<string>(3).fill('lose_answer'),
    'cut',
    'unplug',
    'say',
    'say',
    ...Array<string>(4).fill('manage'),
  ]

  return {
    async during(acts: Promise<unknown>) {
      let isOver = false
      const end = () => (isOver = true)
      acts.then(end, end)
      for (const begin = Date.now(); !isOver && Date.now() - begin < LONGEST_TROUBLE_MS;) {
        const name = pick(names)
        log.push(name)
        // Calls as one of the people may be struck as well.
        await Promise.resolve(events[name]!()).catch(() => {})
        await wait(random() * PAUSE_MS)
      }
      await acts
    },
    /** From here on everything works. */
    async end() {
      await Promise.all(running)
      await order('fault', { times: 0 })
    },
    /** Takes the right to speak from all who are in voice, or gives it back. */
    silence: (isOn: boolean) =>
      Promise.all(
        voiceIds.map((id) =>
          owner.ask(changeOf(id), {
            voicePattern: VOICE_PATTERN.FREE,
            deny: hex(isOn ? PERMISSION.SPEAK : 0),
          }),
        ),
      ),
    /** Something new everywhere, for longer than a client takes to connect again. */
    async talk() {
      for (const channelId of [...channelIds, ...channelIds, ...channelIds]) {
        await say(channelId)
        await wait(PAUSE_MS)
      }
      for (const person of people) await whisper(person)
    },
  }
}
