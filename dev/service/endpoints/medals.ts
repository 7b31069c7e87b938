/*
 * Runs an island's medals from casting to wearing. An administrator pays to cast a medal, its
 * caster names candidates or opens an airdrop in a channel, and members who qualify claim it and
 * may wear it. All of this works on the medals, castings and wallets kept by medalRecords, with
 * the holders stored on the medal itself. Lists, details and claims share detailStatus, so what a
 * user is shown and what a claim accepts follow the same test.
 */
import type { PoapDetail, PoapMintRecord, PoapService } from '../../../app/core/api'
import { ITEM, PERMISSION, STATUS } from '../codes'
import { refuse, type Call, type Endpoints } from '../http'
import { KIND, needBells, pot, transfer } from '../ledger'
import { channelFor, islandFor, islandOf } from '../lookup'
import { addressOf, medalRecords, wornMedal, type Medal } from '../medals'
import { publishMember } from '../membership'
import { pageOf } from '../paging'
import { facesIn, memberRecord, roleRecord } from '../records'
import type { Account } from '../types'

/**
 * The wall and the detail page number their states differently: 1 means worn on the wall but fully
 * claimed in the detail, so the two sets must not be mixed.
 */
const WALL = { held: 0, worn: 1, claimable: 2, none: 3 }
const DETAIL = { held: 0, allClaimed: 1, claimable: 2, notEligible: 3 }
const WALLET = { canGenerate: 15316, notCertified: 15318 }
const NO_MEMBER = 15322

/** The first provider knows everybody here, the second nobody. */
const PROVIDERS = [
  {
    plat: 'cloud',
    displayName: '云链',
    description: '铸造快，适合活动纪念',
    price: 100,
    hasCertify: false,
    delegate: 1,
  },
  {
    plat: 'star',
    displayName: '星河数藏',
    description: '需要实名认证，支持展览馆',
    price: 250,
    hasCertify: true,
    delegate: 1,
  },
]

/**
 * Covers the open endpoints, where the user may be absent; helpers that take it fall back to uid
 * 0.
 */
type AnyCall = Call<Account | undefined>

const medalsOf = ({ world, fields }: AnyCall) =>
  medalRecords(world).medals.filter(({ islandId }) => islandId === Number(fields.islandId))

/**
 * refuse does not return, so callers get a Medal and need no check of their own.
 */
const medalOf = ({ world, fields }: AnyCall): Medal =>
  medalRecords(world).medals.find(({ id }) => id === Number(fields.poapId)) ??
  refuse(STATUS.refused, '勋章不存在')

/** The medal, when the caller has had it cast. */
function ownMedal(call: Call): Medal {
  // Ownership goes by the uid that cast the medal; being an administrator of the island is not
  // enough.
  const medal = medalOf(call)
  return medal.uid === call.user.uid ? medal : refuse(STATUS.noPermission, '没有权限')
}

const islandWith = ({ world }: Pick<AnyCall, 'world'>, { islandId }: Medal) => world.islands.get(islandId)!

/**
 * One of three ways is enough: the medal is for all, the user is in the voice channel of its
 * airdrop right now, or they are a member who is named or has a listed role. The first two do not
 * ask for membership, which claim checks separately.
 */
function isEligible(call: AnyCall, medal: Medal): boolean {
  const uid = call.user?.uid ?? 0
  const member = islandWith(call, medal).members.get(uid)
  const isInDrop = medal.airdrop && call.world.voiceOf(uid)?.channel.id === medal.airdrop.channelId
  return Boolean(
    medal.allType ||
    isInDrop ||
    (member && (medal.uids.includes(uid) || medal.roleIds.some((id) => member.roleIds.includes(id)))),
  )
}

/**
 * The order matters: a holder sees the medal as held even when none are left, and a full medal is
 * reported before eligibility is considered. With a count of 2 and two holders, those two get 0
 * and all others get 1.
 */
function detailStatus(call: AnyCall, medal: Medal): number {
  if (medal.holders.has(call.user?.uid ?? 0)) return DETAIL.held
  if (medal.holders.size >= medal.count) return DETAIL.allClaimed
  return isEligible(call, medal) ? DETAIL.claimable : DETAIL.notEligible
}

function wallStatus(call: AnyCall, medal: Medal): number {
  const held = medal.holders.get(call.user?.uid ?? 0)
  if (held) return held.isWorn ? WALL.worn : WALL.held
  // The wall does not tell a fully claimed medal from one the user is not eligible for; both
  // become none.
  return detailStatus(call, medal) === DETAIL.claimable ? WALL.claimable : WALL.none
}

/**
 * totalCount covers all rows, not just those on the page.
 */
const page = <T>(rows: T[], { context, size }: AnyCall['fields']) => ({
  ...pageOf(rows, context, Number(size) || 20),
  totalCount: rows.length,
})

function wall(call: AnyCall, medals: Medal[]) {
  // Paging comes before the records are built, so the work per medal is done for the visible page
  // alone.
  const { list, ...rest } = page(medals, call.fields)
  return { ...rest, list: list.map((medal) => wallRecord(call, medal)) }
}

/**
 * The avatars are those of the first three holders in the order they claimed, as a Map keeps
 * insertion order, while hasCount covers them all.
 */
const wallRecord = (call: AnyCall, medal: Medal) => ({
  id: medal.id,
  name: medal.name,
  imageUrl: medal.imageUrl,
  status: wallStatus(call, medal),
  userAvatars: [...medal.holders.keys()].slice(0, 3).map((uid) => ({
    avatarUrl: call.world.accounts.get(uid)?.avatarUrl ?? '',
    auditAvatarUrl: '',
  })),
  hasCount: medal.holders.size,
  receiveTime: medal.holders.get(call.user?.uid ?? 0)?.time,
})

function detailRecord(call: AnyCall, medal: Medal): PoapDetail {
  const island = islandWith(call, medal)
  // Without an airdrop the id sought is undefined, so no channel is found and the channel fields
  // at the end of the record are left out.
  const channel = island.channels.find(({ id }) => id === medal.airdrop?.channelId)
  // The caster's face is spread first so that the medal's own fields win wherever both use the
  // same name.
  return {
    ...facesIn(call.world, island, medal.uid),
    id: medal.id,
    islandId: island.id,
    islandName: island.title,
    coverUrl: island.coverUrl,
    name: medal.name,
    desc: medal.desc,
    imageUrl: medal.imageUrl,
    count: medal.count,
    address: medal.address,
    addrUrl: `https://chain.example/contract/${medal.address}`,
    status: detailStatus(call, medal),
    receiveTime: medal.holders.get(call.user?.uid ?? 0)?.time,
    plat: medal.plat,
    ...(channel && {
      channelId: channel.id,
      channelName: channel.title,
      channelCoverUrl: '',
      airPoapId: medal.airdrop?.id,
    }),
  }
}

/**
 * Empty parts are dropped before conversion, since Number('') would add a 0: '12,,34' gives [12,
 * 34], and missing text gives an empty list.
 */
const numbers = (text = '') => text.split(',').filter(Boolean).map(Number)

function cast(call: Call) {
  const { fields, user, world } = call
  const island = islandFor(call, PERMISSION.ADMINISTRATOR)
  const provider =
    PROVIDERS.find(({ plat }) => plat === fields.plat) ?? refuse(STATUS.refused, '服务商不存在')
  const { name = '', desc = '', imageUrl = '' } = fields
  const count = Number(fields.count)
  // isInteger also rejects the NaN that a missing or non-numeric count becomes, so the price below
  // is computed from 1 to 9999 pieces.
  if (!name || !imageUrl || !Number.isInteger(count) || count < 1 || count > 9999) {
    refuse(STATUS.refused, '勋章资料有误')
  }
  // A yuan is ten bells, and both are counted in hundredths.
  const price = provider.price * count * 10
  // Three medals from a provider with price 100 cost 100 * 3 * 10 = 3000 hundredths, or 30 bells.
  // The check stands before the transfer and the new records, so a refusal here leaves nothing
  // half done.
  needBells(call, price)
  const bill = { tradeType: KIND.mall, amount: price, title: '铸造数字勋章', desc: name }
  transfer(world, pot.bells(user.uid), pot.platform, bill)
  const id = world.nextNumber()
  const { medals, castings } = medalRecords(world)
  // Here nobody has to review it.
  const common = { id, islandId: island.id, name, imageUrl, count }
  // The amount is converted back to whole bells, 3000 becoming 30, and unshift puts the newest
  // casting first.
  castings.unshift({ ...common, amount: price / 100, status: 4, ctime: Date.now() })
  // A new medal starts with no candidates and no airdrop, so nobody can claim it until its caster
  // adds one or the other.
  medals.unshift({
    ...common,
    uid: user.uid,
    desc,
    plat: provider.plat,
    address: addressOf(id),
    holders: new Map(),
    allType: 0,
    roleIds: [],
    uids: [],
  })
}

/**
 * Membership is tested first and has its own status, because a medal for all would otherwise count
 * as claimable for outsiders. The second test also stops a repeated claim and one beyond the
 * count.
 */
function claim(call: Call) {
  const { fields, user } = call
  const medal = medalOf(call)
  if (!islandWith(call, medal).members.has(user.uid)) refuse(NO_MEMBER, '你还没有加入该群')
  if (detailStatus(call, medal) !== DETAIL.claimable) refuse(STATUS.refused, '没有领取资格')
  medal.holders.set(user.uid, { time: Date.now(), address: fields.address ?? '' })
}

function wear(call: Call) {
  const { user, world, publish } = call
  const island = islandOf(call)
  const medal = medalOf(call)
  // Looked up before anything changes, so a user without the medal keeps the one they are wearing.
  const held = medal.holders.get(user.uid) ?? refuse(STATUS.refused, '你还没有这枚勋章')
  // At most one medal is worn per island, so all are taken off first. The requested one is usually
  // among them, which is why its flag is set after the loop and not before.
  for (const { holders } of medalsOf(call)) {
    const other = holders.get(user.uid)
    if (other) other.isWorn = false
  }
  // Any value other than 1 takes the medal off and leaves none worn.
  held.isWorn = Number(call.fields.inUser) === 1
  // Read after the flags have changed, so the published message and member carry the new state.
  const inUsePoapInfo = wornMedal(world, island, user.uid)
  publish.island(island, ITEM.wearMedal, { islandId: island.id, uid: user.uid, inUsePoapInfo })
  publishMember(world, publish, island, user.uid)
}

/**
 * Needs the caster of the medal and a channel they can view. The channel must belong to the
 * medal's own island, and a medal has one airdrop at a time.
 */
function openAirdrop(call: Call) {
  const medal = ownMedal(call)
  const { island, channel } = channelFor(call, PERMISSION.VIEW_CHANNEL)
  if (island.id !== medal.islandId) refuse(STATUS.refused, '频道不存在')
  if (medal.airdrop) refuse(STATUS.refused, '该勋章正在空投中')
  // The airdrop gets an id of its own, which closeAirdrop expects instead of the medal's.
  medal.airdrop = { id: call.world.nextNumber(), channelId: channel.id }
  const item = { islandId: island.id, channelId: channel.id, poapId: medal.id }
  call.publish.island(island, ITEM.openAirdrop, item)
}

function closeAirdrop(call: Call) {
  const { medals } = medalRecords(call.world)
  const medal = medals.find(({ airdrop }) => airdrop?.id === Number(call.fields.id))
  // An airdrop that was closed already has no medal pointing to it, so closing it twice ends here.
  if (!medal?.airdrop) refuse(STATUS.refused, '空投已经结束')
  if (medal.uid !== call.user.uid) refuse(STATUS.noPermission, '没有权限')
  const island = islandWith(call, medal)
  // Built before the airdrop is cleared, because the message needs its channel id.
  const item = { islandId: island.id, channelId: medal.airdrop.channelId, poapId: medal.id }
  medal.airdrop = undefined
  call.publish.island(island, ITEM.closeAirdrop, item)
}

export const medals: Endpoints = {
  '/poap/queryAllPoapList': { open: (call) => wall(call, medalsOf(call)) },
  '/poap/queryOneselfPoapList': (call) =>
    wall(
      call,
      medalsOf(call).filter(({ holders }) => holders.has(call.user.uid)),
    ),
  '/poap/queryPoapDetail': { open: (call) => detailRecord(call, medalOf(call)) },
  '/poap/queryPoapDetailHasUser': {
    open(call) {
      const medal = medalOf(call)
      // Spreading the Map gives pairs of uid and holding in claim order, which is the order of the
      // pages.
      const { list, ...rest } = page([...medal.holders], call.fields)
      const island = islandWith(call, medal)
      return {
        ...rest,
        list: list.map(([uid, { address }]) => ({ ...facesIn(call.world, island, uid), address })),
      }
    },
  },
  '/poap/queryPoapDetailCandidateUsers': {
    open(call) {
      const medal = medalOf(call)
      const island = islandWith(call, medal)
      // Only the named users are paged; the roles are sent complete with each page. Role ids that
      // the island no longer has drop out, and the order is the island's.
      const { list, ...rest } = page(medal.uids, call.fields)
      const roles = island.roles.filter(({ id }) => medal.roleIds.includes(id)).map(roleRecord)
      return {
        page: { ...rest, list: list.map((uid) => memberRecord(call.world, island, uid, call.user?.uid)) },
        allType: medal.allType,
        roleInfos: roles.map(({ roleId, title, color, fancyColor }) => ({
          roleId,
          roleName: title,
          roleColor: color,
          roleFancyColor: fancyColor,
        })),
      }
    },
  },

  '/poap/queryPoapServices': ({ user, world }): PoapService[] =>
    PROVIDERS.map((provider) => ({
      ...provider,
      icon: `${world.origin}/picture/icon/${provider.plat}.svg`,
      isBinding: !medalRecords(world).wallets.has(`${provider.plat} ${user.uid}`),
    })),
  '/poap/queryUserWallet'({ fields, user, world }) {
    const { displayName, plat, hasCertify } =
      PROVIDERS.find((provider) => provider.plat === fields.plat) ?? refuse(STATUS.refused, '服务商不存在')
    // Wallets are kept under provider and uid together, so a wallet at one provider does not count
    // for the other.
    const wallets = medalRecords(world).wallets.get(`${plat} ${user.uid}`)
    const imageUrl = `${world.origin}/picture/icon/${plat}.svg`
    if (wallets) return { code: 0, displayName, walletList: wallets.map((one) => ({ ...one, imageUrl })) }
    // Certification matters only where the provider asks for it: an uncertified user can still
    // generate a wallet at 'cloud' but not at 'star'.
    const code = hasCertify && !user.isCertified ? WALLET.notCertified : WALLET.canGenerate
    return { code, displayName, walletList: [] }
  },
  '/poap/createUpowerAccount'({ fields, user, world }) {
    const walletId = world.nextNumber()
    const wallet = { walletId, address: addressOf(walletId) }
    // Replaces the whole list, so the user has this single wallet at the provider afterwards.
    medalRecords(world).wallets.set(`${fields.plat} ${user.uid}`, [wallet])
  },
  '/poap/applyPoapAir': cast,
  '/poap/getPoapMintRecords'(call) {
    const island = islandFor(call, PERMISSION.ADMINISTRATOR)
    const list: PoapMintRecord[] = medalRecords(call.world).castings.filter(
      ({ islandId }) => islandId === island.id,
    )
    return page(list, call.fields)
  },

  '/poap/addPoapCandidate'(call) {
    const { fields } = call
    const medal = ownMedal(call)
    const gone = numbers(fields.delUids)
    const added = numbers(fields.uids)
    // New uids go to the front without duplicates, and one that is both added and deleted stays:
    // [1, 2, 3] with '2' deleted and '3,4' added becomes [3, 4, 1].
    medal.uids = [...added, ...medal.uids.filter((uid) => ![...gone, ...added].includes(uid))]
    // Unlike the uids, the roles are replaced as a whole, so leaving them out clears them.
    medal.roleIds = numbers(fields.roleIds)
    medal.allType = Number(fields.allType)
  },
  '/poap/getMembersPoapCandidate'(call) {
    const island = islandOf(call)
    const query = (call.fields.query ?? '').trim()
    const uids = [...island.members.keys()].filter((uid) => {
      const { nickName = '' } = call.world.accounts.get(uid) ?? {}
      // The nickname matches in part and with regard to case, the uid only in full. An empty query
      // returns all members.
      return nickName.includes(query) || String(uid) === query
    })
    const { list, ...rest } = page(uids, call.fields)
    return { ...rest, list: list.map((uid) => memberRecord(call.world, island, uid, call.user.uid)) }
  },
  '/poap/getPoap': claim,
  '/poap/wearPoap': wear,

  '/poap/openPoapAir': openAirdrop,
  '/poap/closePoapAir': closeAirdrop,
  '/poap/getIsOpenAirByChannelId'({ fields, world }) {
    const medal = medalRecords(world).medals.find(
      ({ airdrop }) => airdrop?.channelId === Number(fields.channelId),
    )
    // With no airdrop in the channel, openAir is false and both ids are undefined.
    return { openAir: Boolean(medal), poapId: medal?.id, poapAirId: medal?.airdrop?.id }
  },
}
