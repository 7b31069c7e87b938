/** What members start in an island, such as votes and lotteries: the lists of it, and who may start and join. */
import { PERMISSION } from '../codes'
import type { Call, Endpoints } from '../http'
import { islandFor, islandOf } from '../lookup'
import { pageOf } from '../paging'
import { may } from '../permissions'
import { flag } from '../records'
import type { Account, Island } from '../types'
import { perWorld, type World } from '../world'

/** Who may join. Lotteries have modes beyond these, which limit nobody. */
export const JOIN = { everybody: 1, roles: 2, level: 3 }
const SEEDED_ISLAND = 1001
/** These can sign in, and find what is open as somebody does who hasn't joined yet. */
const ACCOUNTS = 5
const PAGE_SIZE = 10

interface Started {
  uid: number
  isDeleted?: boolean
}
interface IslandList<T> {
  /** Newest first. */
  list: T[]
  /** Which roles may start something; everybody while it is off. */
  config: { roleIdList: number[]; isOpen: 0 | 1 }
}

export const isAdmin = (island: Island, uid: number) => may(island, uid, PERMISSION.ADMINISTRATOR)
export const holds = (island: Island, uid: number, roleIds: number[]) =>
  island.members.get(uid)?.roleIds.some((id) => roleIds.includes(id)) ?? false
export const numbersIn = (text = '') => text.split(',').filter(Boolean).map(Number)

export function mayJoin(
  island: Island,
  uid: number,
  { mode, roleIds, lowestLevel }: { mode: number; roleIds: number[]; lowestLevel: number },
): boolean {
  const member = island.members.get(uid)
  if (!member) return false
  if (mode === JOIN.roles) return holds(island, uid, roleIds)
  return mode !== JOIN.level || member.level >= lowestLevel
}

/** Who has started the seeded ones, and who has joined one that ends then. */
export function castOf(world: World, island: Island, place: number, endsIn: number) {
  const people = [...island.members.keys()].filter((uid) => !world.accounts.get(uid)?.bot)
  return { uid: people[place % ACCOUNTS]!, joiners: endsIn > 0 ? people.slice(ACCOUNTS) : people }
}

/** One kind of them. `address` is that of its settings below an island, such as "votes". */
export function startedKind<T extends Started>(address: string, seed: (world: World, island: Island) => T[]) {
  const empty = (list: T[] = []): IslandList<T> => ({ list, config: { roleIdList: [], isOpen: 0 } })
  const kept = perWorld((world) => {
    const island = world.islands.get(SEEDED_ISLAND)
    return new Map(island && [[island.id, empty(seed(world, island))]])
  })
  function of(world: World, island: Island): IslandList<T> {
    const known = kept(world).get(island.id) ?? empty()
    kept(world).set(island.id, known)
    return known
  }
  function mayStart(world: World, island: Island, uid: number): boolean {
    const { isOpen, roleIdList } = of(world, island).config
    return island.members.has(uid) && (!isOpen || isAdmin(island, uid) || holds(island, uid, roleIdList))
  }
  const settings = `/island/v4/islands/{islandId}/${address}`
  const endpoints: Endpoints = {
    [`${settings}/create/permission`]: (call: Call) => ({
      hasPermission: mayStart(call.world, islandOf(call), call.user.uid),
    }),
    [`${settings}/config`]: (call: Call) => ({
      config: of(call.world, islandFor(call, PERMISSION.ADMINISTRATOR)).config,
    }),
    [`${settings}/config/update`](call: Call) {
      of(call.world, islandFor(call, PERMISSION.ADMINISTRATOR)).config = {
        roleIdList: numbersIn(call.fields.roleIdStr),
        isOpen: flag(Number(call.fields.isOpen)),
      }
    },
  }
  return {
    in: (world: World, island: Island) => of(world, island).list,
    all: (world: World) => [...kept(world).values()].flatMap(({ list }) => list),
    mayStart,
    endpoints,
  }
}

/** One page of what the list holds. */
export function startedPage<T extends Started, Row>(
  { fields }: Call<Account | undefined>,
  started: T[],
  rowOf: (one: T) => Row,
) {
  const rows = started.filter(({ isDeleted }) => !isDeleted)
  const { list, ...rest } = pageOf(rows, fields.context, Number(fields.size) || PAGE_SIZE)
  return { ...rest, list: list.map(rowOf) }
}
