/*
 * Plays random sequences of transfers, adjustments, sign-ins, charges and burns against a seeded
 * world, and checks after each step that the sum of pool and balances is as expected and that no
 * member is below zero. The endpoints are called directly as functions, without a server between.
 */
import { expect, test } from 'vitest'
import type { Call } from '../http'
import { randomFrom } from '../pictures'
import { seedWorld } from '../seed'
import { answerKeyword, points } from './points'
import { ledgerOf } from './points-ledger'

const ISLAND = 1001

/** Whatever members and managers do, in any order and up to three times at once, only the pool's own changes count. */
test.each([1, 2, 3])('points neither appear nor vanish (%i)', (seed) => {
  const random = randomFrom(`points ${seed}`)
  const below = (limit: number) => Math.floor(random() * limit)
  const world = seedWorld(seed, 'http://kivo')
  const island = world.islands.get(ISLAND)!
  const uids = [...island.members.keys()]
  const total = () =>
    ledgerOf({ world }, island).remainingPoint +
    [...island.members.values()].reduce((sum, member) => sum + member.points, 0)

  // Turns the fields into text, as the endpoints read them from forms, and tells whether the deed
  // went through. Any thrown error counts as a refusal.
  function call(name: string, uid: number, fields: Record<string, unknown>): boolean {
    const texts = Object.fromEntries(Object.entries(fields).map(([field, value]) => [field, String(value)]))
    const user = world.accounts.get(uid)
    const made = { params: {}, fields: { islandId: String(ISLAND), ...texts }, user, world }
    try {
      ;(points[`/kivo/points/${name}`] as (call: Call) => unknown)(made as unknown as Call)
      return true
    } catch {
      return false
    }
  }

  let expected = total()
  const someone = () => uids[below(uids.length)]!
  // The ranges reach past what is allowed on purpose: transfers run from -100 to 2899 and may name
  // the sender as receiver, adjustments run from -2000 to 1999. Refused deeds must leave the total
  // alone too.
  const deeds = [
    () => call('member/transfer-points', someone(), { toUid: someone(), points: below(3000) - 100 }),
    () => call('member/change-points', island.uid, { memberUid: someone(), points: below(4000) - 2000 }),
    () =>
      answerKeyword(
        world,
        island,
        Number(ledgerOf({ world }, island).config?.cmdChannelId),
        someone(),
        '签到',
      ),
    () => {
      const point = 1 + below(5000)
      // The expected total follows only if the charge was accepted.
      if (call('island/charge', island.uid, { point })) expected += point
    },
    () => {
      const point = 1 + below(5000)
      if (call('island/burn', island.uid, { point })) expected -= point
    },
  ]
  for (let step = 0; step < 300; step++) {
    const deed = deeds[below(deeds.length)]!
    // Each repetition draws its own members and amounts.
    for (let times = 1 + below(3); times > 0; times--) deed()
    expect(total()).toBe(expected)
    expect([...island.members.values()].every((member) => member.points >= 0)).toBe(true)
  }
})
