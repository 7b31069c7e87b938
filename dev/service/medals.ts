import type { Island } from './types'
import { perWorld, type World } from './world'

/** A digital medal with everybody who holds it. */
export interface Medal {
  id: number
  islandId: number
  /** Who has it cast. */
  uid: number
  name: string
  desc: string
  imageUrl: string
  count: number
  plat: string
  address: string
  holders: Map<number, { time: number; address: string; isWorn?: boolean }>
  /** Who may claim it: 1 everybody, else the holders of these roles and these members. */
  allType: number
  roleIds: number[]
  uids: number[]
  airdrop?: { id: number; channelId: number }
}

export interface Casting {
  id: number
  islandId: number
  imageUrl: string
  name: string
  count: number
  /** Whole bells. */
  amount: number
  /** -1 refused, 1 under review, 2 failed, 4 cast. */
  status: number
  notifyReason?: string
  ctime: number
}

const DAY = 86_400_000

/** An address of an account or a contract, the same for the same number. */
export const addressOf = (number: number) =>
  `0x${(BigInt(number) * 0x9e3779b97f4a7c15f39cc0605cedc835n).toString(16).padStart(40, '7').slice(-40)}`

const SEED = [
  {
    name: '潮汐钟楼首通',
    desc: '首批登顶潮汐钟楼的团员。攻略整理在 https://www.kivo.example/help/tower',
    count: 20,
    holders: ['木木打野', '晚风', '七海Nana', '深海鱼', '半糖'],
    wearers: ['木木打野', '七海Nana'],
    allType: 0,
    roles: ['攻略组', '团本固定队'],
    members: ['小满'],
  },
  {
    name: '三周年快乐',
    desc: '云隙冒险团三岁了，谢谢每一个晚上八点准时出现的你。',
    count: 300,
    holders: ['晚风', '大橘为重', '小满'],
    wearers: ['晚风'],
    allType: 1,
  },
  { name: '迷路达人', desc: '在雾隐森林里走丢十次以上。', count: 2, holders: ['老K', '阿伟'], allType: 1 },
]

export const medalRecords = perWorld((world) => {
  const islandId = 1001
  const uidOf = (name: string) => world.accountByName(name).uid
  const island = world.islands.get(islandId)!
  const medals: Medal[] = SEED.map(
    ({ name, desc, count, holders, wearers, allType, roles, members }, age) => {
      const id = world.nextNumber()
      const held = holders.map((holder, place) => {
        const uid = uidOf(holder)
        const time = Date.now() - (30 * age + place + 2) * DAY
        return [uid, { time, address: addressOf(uid), isWorn: wearers?.includes(holder) }] as const
      })
      return {
        id,
        islandId,
        uid: island.uid,
        name,
        desc,
        imageUrl: `${world.origin}/picture/medal/${encodeURIComponent(name)}.svg`,
        count,
        plat: 'cloud',
        address: addressOf(id),
        holders: new Map(held),
        allType,
        roleIds: island.roles.filter(({ title }) => roles?.includes(title)).map((role) => role.id),
        uids: (members ?? []).map(uidOf),
      }
    },
  )
  const castings: Casting[] = [
    { status: 1, name: '夏日海滩节' },
    { status: 2, name: '回声群岛' },
    { status: -1, name: '官方认证', notifyReason: '名称容易与官方称号混淆' },
    ...medals.map(({ name }) => ({ status: 4, name })),
  ].map((casting, age) => ({
    id: world.nextNumber(),
    islandId,
    imageUrl: `${world.origin}/picture/medal/${encodeURIComponent(casting.name)}.svg`,
    count: 20,
    amount: 200,
    ctime: Date.now() - (age + 1) * 9 * DAY,
    ...casting,
  }))
  /** Accounts with a casting provider, by provider and user. */
  const wallets = new Map<string, { walletId: number; address: string }[]>()
  for (const { uid } of world.accounts.values()) {
    wallets.set(`cloud ${uid}`, [{ walletId: uid, address: addressOf(uid) }])
  }
  return { medals, castings, wallets }
})

/** What somebody wears in an island: one medal at most. */
export const wornMedals = (world: World, { id: islandId }: Island, uid: number) =>
  medalRecords(world)
    .medals.filter((medal) => medal.islandId === islandId && medal.holders.get(uid)?.isWorn)
    .map(({ id, name, imageUrl }) => ({ id, name, imageUrl }))

/** The same as the records of people carry it. */
export function wornMedal(world: World, island: Island, uid: number) {
  const [worn] = wornMedals(world, island, uid)
  return worn ? { poapId: worn.id, poapName: worn.name, poapImageUrl: worn.imageUrl } : {}
}
