import { expect, test } from 'vitest'
import { gifts } from './endpoints/gifts'
import { money } from './endpoints/money'
import { subscriptions } from './endpoints/subscriptions'
import type { Call, Endpoints } from './http'
import { balanceOf, billsOf, DIRECTION, KIND, pot, total } from './ledger'
import { randomFrom } from './pictures'
import { seedWorld } from './seed'

const endpoints: Endpoints = { ...money, ...gifts, ...subscriptions }
const publish = { island() {}, channel() {}, user() {}, chat() {}, items() {} }
const ISLAND = 1003

/** Everything that a person can do with money, in any order, each thing up to three times as after a lost reply. */
test.each([1, 2, 3, 4, 5])('money neither appears nor vanishes, and nothing is paid twice (%i)', (seed) => {
  const random = randomFrom(`money ${seed}`)
  const below = (limit: number) => Math.floor(random() * limit)
  const world = seedWorld(seed, 'http://kivo')
  const island = world.islands.get(ISLAND)!
  const people = [...world.accounts.values()].filter(({ uid, mobile }) => mobile && island.members.has(uid))
  const owners = [...people.flatMap(({ uid }) => [pot.bells(uid), pot.mileage(uid)]), pot.island(ISLAND)]
  const holds = (owner: string) => balanceOf(world, owner) + balanceOf(world, pot.waiting(owner))
  const before = new Map(owners.map((owner) => [owner, holds(owner)]))
  const everything = total(world)

  const onSale = island.channels.filter(({ sale }) => sale)
  const orders: string[] = []
  const paid = new Set<string>()
  const bought = new Set<string>()

  function call(path: string, fields: object) {
    const handler = endpoints[path]!
    const run = typeof handler === 'object' ? handler.open : handler
    const user = people[below(people.length)]!
    const texts = Object.fromEntries(Object.entries(fields).map(([name, value]) => [name, String(value)]))
    const given = { params: {}, query: {}, fields: { islandId: String(ISLAND), ...texts } }
    const made = { ...given, user, world, publish } as unknown as Call
    let reply: unknown
    for (let times = 1 + below(3); times > 0; times--) {
      try {
        reply = run(made)
      } catch {
        // A refusal moves nothing, as the sums below show.
      }
    }
    return { reply, user }
  }

  const deeds = [
    () => {
      const { reply } = call('/pay/recharge/order', { bell: 1000 * (1 + below(9)) })
      orders.push((reply as { payParam: { orderNo: string } }).payParam.orderNo)
    },
    () => {
      const orderNo = orders[below(orders.length)]
      const { reply } = call('GET /pay/page', { orderNo, state: 2 + below(3) })
      if ((reply as { order: { orderState: number } } | undefined)?.order.orderState === 2) paid.add(orderNo!)
    },
    () => {
      const uidList = people.slice(below(3)).map(({ uid }) => uid)
      const gift = { giftId: 1 + below(4), giftCount: 1 + below(5), uidList }
      call('/island/v4/channels/{channelId}/voice/batch/transfer/reward', gift)
    },
    () => void call('/pay/withdraw', { amount: 100 + below(900), channelType: 1 }),
    () => void call('/pay/transfer/island-transfer', {}),
    () => {
      const { id, sale } = onSale[below(onSale.length)]!
      const { user } = call('/island/v5/subscription/channels/subscribe', {
        channelId: id,
        subscribeBell: sale!.price - below(2),
      })
      if (sale!.until.has(user.uid)) bought.add(`${user.uid} ${id}`)
    },
  ]
  for (let turn = 0; turn < 200; turn++) deeds[below(deeds.length)]!()

  expect(total(world)).toBe(everything)
  for (const owner of owners) {
    const bills = billsOf(world, owner)
    const change = bills.reduce(
      (sum, { amount, direction }) => sum + (direction === DIRECTION.in ? amount : -amount),
      0,
    )
    expect([owner, holds(owner)]).toEqual([owner, before.get(owner)! + change])
    expect(balanceOf(world, owner)).toBeGreaterThanOrEqual(0)
    expect(bills.filter(({ tradeType }) => tradeType === KIND.withdraw).length).toBeLessThanOrEqual(1)
  }
  const entries = (kind: number) =>
    people.flatMap(({ uid }) => billsOf(world, pot.bells(uid))).filter(({ tradeType }) => tradeType === kind)
  expect(
    entries(KIND.charge)
      .map(({ orderNo }) => orderNo)
      .toSorted(),
  ).toEqual([...paid].toSorted())
  expect(entries(KIND.mall)).toHaveLength(bought.size)
  expect(paid.size * bought.size).toBeGreaterThan(0)
})
