import { expect, it } from 'vitest'
import type { Role } from '@/core/types'
import { activityRights } from './activity/rights'
import { seesRanking } from './currency/rights'
import type { Lottery } from './lottery/api'
import { lotteryRights, mayAskPoints, mayJoin } from './lottery/rights'
import { mayManage } from './mall/rights'
import type { IslandInfo } from './runtime/api'
import { grantableRoles } from './runtime/roles'
import { user } from './runtime/store'
import type { Viewer } from './runtime/viewer'
import { startingRights } from './shared/starting-rights'
import type { Vote } from './vote/api'
import { mayDelete, mayVote, seesCounts, seesVoters } from './vote/rights'

/** What the service says of them; an owner has every right in the island. */
const VIEWERS: Record<string, Viewer> = {
  owner: { uid: 1, permission: '3ffffff' },
  manager: { uid: 2, permission: '8' },
  publisher: { uid: 3, permission: '3fffff7' },
  member: { uid: 4, permission: '3fffff7' },
  guest: { uid: 0 },
}
const island = { id: 9, uid: 1, title: '' }
const published = { uid: 3 }

const lottery = (viewer: Viewer, fields: Partial<Lottery> = {}) => {
  const record = { ...published, status: 1, countCurrentJoiner: 5, ...fields } as Lottery
  return lotteryRights({ lottery: record, island }, viewer)
}
const starting = (viewer: Viewer, answer: 'failed' | 0 | 1, trustsAdmins = true) =>
  startingRights(viewer, {
    answer: answer === 'failed' ? answer : { hasPermission: answer },
    trustsAdmins,
  })
const everybody = Object.keys(VIEWERS).join(' ')

it.each<[string, string, (viewer: Viewer) => boolean]>([
  ['edit a lottery', 'publisher', (viewer) => lottery(viewer).mayEdit],
  ['edit one that is over', '', (viewer) => lottery(viewer, { status: 2 }).mayEdit],
  ['delete a lottery', 'owner manager', (viewer) => lottery(viewer).mayDelete],
  [
    'delete one without joiners',
    'owner manager publisher',
    (viewer) => lottery(viewer, { countCurrentJoiner: 0 }).mayDelete,
  ],
  ['see everybody’s tickets', 'owner manager publisher', (viewer) => lottery(viewer).isInCharge],
  ['read where prizes go', 'publisher', (viewer) => lottery(viewer).isPublisher],
  ['ask points for a lottery', 'owner manager', (viewer) => mayAskPoints(viewer, { open: 1 })],
  ['ask them where there are none', '', (viewer) => mayAskPoints(viewer, { open: 0 })],

  ['delete a vote', 'owner publisher', (viewer) => mayDelete({ vote: published as Vote, island }, viewer)],
  ['choose who starts votes', 'owner manager', (viewer) => starting(viewer, 0).maySet],
  ['start what they are allowed to', everybody, (viewer) => starting(viewer, 1, false).mayStart],
  ['start what they are not', '', (viewer) => starting(viewer, 0).mayStart],
  ['start a vote if nobody can say', 'owner manager', (viewer) => starting(viewer, 'failed').mayStart],
  ['start a lottery then', '', (viewer) => starting(viewer, 'failed', false).mayStart],

  ['manage activities', 'owner manager', (viewer) => activityRights(viewer, published).mayManage],
  ['see who comes', 'owner manager publisher', (viewer) => activityRights(viewer, published).seesJoiners],
  ['read what they answer', 'owner manager', (viewer) => activityRights(viewer, published).seesAnswers],

  ['sell in the mall', 'owner manager', mayManage],
  ['see others’ points', 'owner manager', (viewer) => seesRanking(viewer, { attr: {} })],
  ['see public ones', everybody, (viewer) => seesRanking(viewer, { attr: { enabledPublicView: 1 } })],
])('who may %s: %s', (_, who, may) => {
  const allowed = Object.keys(VIEWERS).filter((name) => may(VIEWERS[name]!))
  expect(allowed.join(' ')).toBe(who)
})

it('only roles below the own one can be handed out, and all but a bot’s by the owner', () => {
  const roles = [{ level: 1 }, { level: 2 }, { level: 3 }, { level: 1, bot: 1 }] as Role[]
  const info = { island, member: { userMaxLevel: 2 }, isMember: true } as IslandInfo
  const levels = ({ uid }: Viewer) => {
    user.user.uid = uid
    return grantableRoles(info, roles).map(({ level }) => level)
  }
  expect([VIEWERS.owner!, VIEWERS.manager!, VIEWERS.guest!].map(levels)).toEqual([[1, 2, 3], [1], []])
})

it.each<[string, Partial<Vote>, string]>([
  ['an open vote', {}, 'choose'],
  ['a vote that they have cast', { joined: 1 }, 'counts voters'],
  ['one that is being counted', { status: 3 }, 'counts voters'],
  ['an anonymous one', { status: 2, anonymous: 1 }, 'counts'],
  ['one for others', { canJoin: 0 }, 'counts voters'],
  ['one with pictures for others', { canJoin: 0, mode: 2 }, ''],
  ['one with pictures for some groups', { canJoin: 0, mode: 2, roleIdStr: '7' }, 'counts voters'],
])('what members get of %s', (_, fields, expected) => {
  const vote = { status: 1, canJoin: 1, joined: 0, mode: 1, anonymous: 0, ...fields } as Vote
  const given = [mayVote(vote) && 'choose', seesCounts(vote) && 'counts', seesVoters(vote) && 'voters']
  expect(given.filter(Boolean).join(' ')).toBe(expected)
})

it('a lottery costs points that the member must have, as far as that is known', () => {
  const lottery = { mode: 1, isPoint: 1, points: 5 } as Lottery
  expect([4, 5, undefined].map((balance) => mayJoin(lottery, null, balance))).toEqual([false, true, true])
  expect(mayJoin({ ...lottery, isPoint: 0 }, null, 4)).toBe(true)
})
