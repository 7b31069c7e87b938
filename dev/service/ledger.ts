import { refuse, type Call } from './http'
import { perWorld, type World } from './world'

/** What the service calls the kinds of a bill's entries. */
export const KIND = { charge: 10, gift: 20, ledger: 30, withdraw: 40, mall: 80 } as const
export const DIRECTION = { in: 1, out: 2 } as const
const BALANCE_TOO_LOW = 5001009

export interface Bill {
  orderNo: string
  tradeType: number
  direction: number
  /** Hundredths of a bell or of a mileage point. */
  amount: number
  title: string
  desc: string
  time: number
  isProcessing?: boolean
}

/** Whose money it is. Mileage waits before it is settled. */
export const pot = {
  bells: (uid: number) => `bells-${uid}`,
  mileage: (uid: number) => `mileage-${uid}`,
  island: (id: number) => `island-${id}`,
  waiting: (owner: string) => `${owner}${WAITING}`,
  /** Holds the price of a gift until it is shared. */
  gifts: 'gifts',
  platform: 'platform',
  /** Banks and the like. */
  outside: 'outside',
}
const WAITING = '-waiting'

const ledger = perWorld((world) => {
  const balances = new Map<string, number>()
  for (const uid of world.accounts.keys()) {
    balances.set(pot.bells(uid), 12_800)
    balances.set(pot.mileage(uid), 98_700)
    balances.set(pot.waiting(pot.mileage(uid)), 12_300)
  }
  for (const id of world.islands.keys()) {
    balances.set(pot.island(id), 45_600)
    balances.set(pot.waiting(pot.island(id)), 7800)
  }
  return { balances, books: new Map<string, Bill[]>() }
})

export const balanceOf = (world: World, name: string) => ledger(world).balances.get(name) ?? 0
/** The bills of a pot, the newest first. */
export const billsOf = (world: World, name: string) => ledger(world).books.get(name) ?? []
/** All the money there is; no transfer changes it. */
export const total = (world: World) => [...ledger(world).balances.values()].reduce((sum, one) => sum + one, 0)

/** Refuses a call whose user has fewer bells than it costs. */
export function needBells({ user, world }: Pick<Call, 'user' | 'world'>, price: number): void {
  if (price > balanceOf(world, pot.bells(user.uid))) refuse(BALANCE_TOO_LOW, '铃钱余额不足')
}

export const newOrderNo = (world: World) => `KV${Date.now()}${world.nextNumber()}`

export type Entry = Omit<Bill, 'direction' | 'orderNo' | 'time'> & { orderNo?: string }

/** The one way in which money moves: out of a pot and into another, with a bill for both. */
export function transfer(world: World, from: string, to: string, entry: Entry): Bill {
  const { balances, books } = ledger(world)
  const bill = { orderNo: newOrderNo(world), time: Date.now(), ...entry }
  for (const [name, direction] of [
    [from, DIRECTION.out],
    [to, DIRECTION.in],
  ] as const) {
    const change = direction === DIRECTION.in ? bill.amount : -bill.amount
    balances.set(name, balanceOf(world, name) + change)
    const owner = name.replace(WAITING, '')
    books.set(owner, [{ ...bill, direction }, ...billsOf(world, owner)])
  }
  return { ...bill, direction: DIRECTION.out }
}
