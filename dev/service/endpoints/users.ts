import { ITEM, STATUS } from '../codes'
import { ledgerOf } from '../gadgets/points-ledger'
import { refuse, type Call, type Endpoints } from '../http'
import { islandOf } from '../lookup'
import { wornMedals } from '../medals'
import { pageOf } from '../paging'
import { postRecord, posts } from '../posts'
import { publishPresence } from '../presence'
import { punishmentsOf } from '../punishments'
import { briefRecord, flag, islandRecord, levelName, memberRecord, presence, userRecord } from '../records'
import type { Account } from '../types'
import { receivedGifts } from './gifts'

const DAY = 86_400_000

/** The account named in the path, or a refusal. */
export function namedAccount(
  { params, world }: Pick<Call<unknown>, 'params' | 'world'>,
  name = 'uid',
): Account {
  return world.accounts.get(Number(params[name])) ?? refuse(STATUS.refused, '用户不存在')
}

/** A user's standing in an island, as the user cards show it. */
function standing({ fields, user, world }: Call<Account | undefined>, account: Account) {
  const island = world.islands.get(Number(fields.islandId))
  const member = island?.members.get(account.uid)
  const people = {
    relationship: flag(user?.follows.includes(account.uid)),
    followCount: account.follows.length,
    followerCount: [...world.accounts.values()].filter(({ follows }) => follows.includes(account.uid)).length,
    countBothJoinedIsland: user
      ? world.islandsOf(user.uid).filter(({ members }) => members.has(account.uid)).length
      : 0,
  }
  if (!island || !member) return { ...people, joinDays: 0 }
  const messages = island.channels.flatMap((channel) =>
    channel.messages.filter(({ uid }) => uid === account.uid),
  )
  const written = posts(world).filter(({ islandId, uid }) => islandId === island.id && uid === account.uid)
  const { open = 0, pointName = '' } = ledgerOf({ world }, island).config ?? {}
  const voice = account.showVoiceChannel ? world.voiceOf(account.uid) : undefined
  return {
    ...people,
    joinDays: Math.max(1, Math.ceil((Date.now() - member.joinTime) / DAY)),
    islandMember: {
      ...memberRecord(world, island, account.uid),
      poapInfos: wornMedals(world, island, account.uid),
    },
    level: member.level,
    levelName: levelName(member.level),
    countComment: messages.length,
    totalArticleLike: written.reduce((sum, { likes }) => sum + likes.size, 0),
    countEssence: written.filter(({ essence }) => essence).length,
    countPunishmentLog: punishmentsOf(world, island, account.uid).length,
    giftsMemberCount: new Set(receivedGifts(world, island, account.uid).map(({ uid }) => uid)).size,
    points: {
      point: member.points,
      pointsConfig: { open, pointName, attr: { enabledPublicView: 1 } },
    },
    voiceInfo: voice && { channelId: voice.channel.id, channelTitle: voice.channel.title },
  }
}

function changeProfile(account: Account, changes: Partial<Account>) {
  const { nickName, avatarUrl, sign, province, city, sex, backgroundUrl } = { ...account, ...changes }
  Object.assign(account, { nickName, avatarUrl, sign, province, city, sex, backgroundUrl })
}

export const users: Endpoints = {
  '/user/{uid}': {
    open(call) {
      const account = namedAccount(call)
      return { user: userRecord(account, call.user?.uid), extInfo: standing(call, account) }
    },
  },
  '/user/{uid}/follow'(call) {
    const { uid } = namedAccount(call)
    if (!call.user.follows.includes(uid)) call.user.follows.push(uid)
  },
  '/user/{uid}/unfollow'(call) {
    call.user.follows = call.user.follows.filter((uid) => uid !== Number(call.params.uid))
  },
  '/user/setIntoMyBlackList'({ fields, user, publish }) {
    const blockUid = Number(fields.blockUid)
    if (!user.blocked.includes(blockUid)) user.blocked.push(blockUid)
    publish.user(user.uid, ITEM.userBlock, { uid: user.uid, blockUid })
  },
  '/user/removeFromMyBlackList'({ fields, user }) {
    user.blocked = user.blocked.filter((uid) => uid !== Number(fields.blockUid))
  },
  '/user/blacklist': ({ user, world }) => ({
    list: user.blocked.flatMap((uid) => world.accounts.get(uid) ?? []).map(briefRecord),
  }),
  '/bot/info': ({ fields, world }) => ({ description: world.accounts.get(Number(fields.botUid))?.sign }),
  '/account/update'({ fields, user, world, publish }) {
    changeProfile(user, JSON.parse(fields.accountJson || '{}') as Partial<Account>)
    for (const island of world.islandsOf(user.uid)) {
      const member = memberRecord(world, island, user.uid)
      publish.island(island, ITEM.memberUpdate, { islandId: island.id, uid: user.uid, member })
    }
    return { user: userRecord(user, user.uid) }
  },
  '/user/identity/info': ({ user }) => ({ identityInfo: null, hasCertify: user.isCertified }),
  '/g/v1/user/online/state'({ fields, user, world }) {
    const uids = (fields.targetUids ?? '').split(',').map(Number)
    return uids
      .flatMap((uid) => world.accounts.get(uid) ?? [])
      .map((account) => ({ userId: account.uid, ...presence(account, user.uid) }))
  },
  '/g/v1/user/setting/onlineStatus'({ fields, user, world, publish }) {
    user.status = Number(fields.status)
    publishPresence(world, publish, user)
  },
  '/g/v1/user/setting/showInfo/query': ({ user }) => ({
    showPlayingGame: Number(user.showPlayingGame),
    showVoiceChannel: Number(user.showVoiceChannel),
  }),
  '/g/v1/user/setting/showInfo/save'({ fields, user }) {
    if (fields.showPlayingGame) user.showPlayingGame = Number(fields.showPlayingGame) === 1
    if (fields.showVoiceChannel) user.showVoiceChannel = Number(fields.showVoiceChannel) === 1
  },
  '/g/v1/user/played/game/list'({ fields, world }) {
    const game = world.accounts.get(Number(fields.targetUid))?.playing
    const played = game && {
      gameId: game.id,
      gameIcon: game.iconUrl,
      gameTitleCN: game.name,
      playedTotalTime: game.playedMs,
    }
    return { list: played ? [played] : [] }
  },
  '/island/listBothJoinedIsland': ({ fields, user, world }) => ({
    list: world
      .islandsOf(user.uid)
      .filter(({ members }) => members.has(Number(fields.otherUid)))
      .map((island) => islandRecord(world, island, user.uid)),
  }),
  '/island/v3/users/{userId}/articles': {
    open(call) {
      const island = islandOf(call)
      const { uid } = namedAccount(call, 'userId')
      const written = posts(call.world).filter((post) => post.islandId === island.id && post.uid === uid)
      const list = written.map((post) => postRecord(call.world, post, call.user?.uid))
      return { ...pageOf(list, call.fields.context, Number(call.fields.size) || 20), count: list.length }
    },
  },
}
