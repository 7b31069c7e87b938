import { ITEM, PERMISSION, STATUS } from '../codes'
import { refuse, type Call, type Endpoints } from '../http'
import { channelFor, islandFor, islandOf, memberOf } from '../lookup'
import { removeMember } from '../membership'
import { pageOf } from '../paging'
import { briefRecord, channelRecord, levelName, messageRecord, roleRecord, rolesOf } from '../records'
import type { Account } from '../types'

const page = ({ fields, user }: Call, accounts: (Account | undefined)[]) => {
  const known = accounts.filter((account) => account !== undefined)
  const { list, ...rest } = pageOf(known, fields.context, Number(fields.size) || 20)
  return {
    ...rest,
    list: list.map((account) => ({ ...briefRecord(account), followed: user.follows.includes(account.uid) })),
  }
}

function setFollowed({ fields, user, world }: Call, isFollowed: boolean) {
  const uid = Number(fields.toUid)
  if (!world.accounts.has(uid)) refuse(STATUS.refused, '用户不存在')
  user.follows = user.follows.filter((one) => one !== uid)
  if (isFollowed) user.follows.push(uid)
}

const LEVELS = 30

/** What every gadget page may ask, whatever it is for. */
export const gadgetPages: Endpoints = {
  '/animalCrossing/checkEditorRole': () => ({ status: 0 }),
  '/animalCrossing/updateAccountInfo'({ fields, user }) {
    const { nickName, avatarUrl, sign, city, sex } = JSON.parse(
      fields.accountJson ?? '{}',
    ) as Partial<Account>
    const given = Object.entries({ nickName, avatarUrl, sign, city, sex }).filter(
      ([, value]) => value != null,
    )
    Object.assign(user, Object.fromEntries(given))
  },
  '/animalCrossing/follow': (call) => setFollowed(call, true),
  '/animalCrossing/unfollow': (call) => setFollowed(call, false),
  '/animalCrossing/user/{uid}/follows': (call) =>
    page(
      call,
      (call.world.accounts.get(Number(call.params.uid))?.follows ?? []).map((uid) =>
        call.world.accounts.get(uid),
      ),
    ),
  '/animalCrossing/user/{uid}/followers': (call) =>
    page(
      call,
      [...call.world.accounts.values()].filter(({ follows }) => follows.includes(Number(call.params.uid))),
    ),
  '/api/getTemporaryWxaQrCode': ({ fields, world }) => ({
    url: `${world.origin}/picture/icon/${encodeURIComponent(fields.scene ?? '')}.svg`,
  }),

  '/island/v4/channels/{channelId}': {
    open(call) {
      const { island, channel } = channelFor(call, PERMISSION.VIEW_CHANNEL)
      return { channel: channelRecord(call.world, island, channel, call.user?.uid) }
    },
  },
  '/island/v3/islands/{islandId}/channels': {
    open(call) {
      const island = islandOf(call)
      return {
        list: island.channels.map((channel) => channelRecord(call.world, island, channel, call.user?.uid)),
        groupList: island.groups,
      }
    },
  },
  '/islandIdentity/{islandId}/members/{userId}/roles'(call) {
    const island = islandOf(call)
    const member = memberOf(island, Number(call.params.userId))
    return { list: rolesOf(island, member).map(roleRecord), basePermission: 0 }
  },
  '/island/kick'(call) {
    const island = islandFor(call, PERMISSION.MANAGE_MEMBERS)
    const { uid } = memberOf(island, Number(call.fields.kickUid))
    if (uid === island.uid) refuse(STATUS.noPermission, '不能移出群主')
    removeMember(call.world, call.publish, island, uid)
  },
  '/island/v2/island/{islandId}/config/rank/list': () => ({
    list: Array.from({ length: LEVELS }, (_, place) => ({ level: place + 1, name: levelName(place + 1) })),
  }),
  '/island/v3/islands/{islandId}/system/exp/isOpen': () => ({ expOpen: 1 }),

  /** A card that leads to a gadget's content. */
  '/island/forward'(call) {
    const { fields, user, world, publish } = call
    const params = { channelId: fields.targetIslandChannelId ?? '' }
    const { island, channel } = channelFor({ ...call, params }, PERMISSION.SEND_MESSAGES)
    const message = world.addMessage(channel, {
      uid: user.uid,
      content: fields.content ?? '',
      extra: {
        relatedType: Number(fields.relatedType) || 0,
        relatedContent: fields.relatedContent ?? '',
        relatedImageUrl: fields.relatedImageUrl ?? '',
        relatedJumpUrl: fields.relatedJumpUrl ?? '',
      },
    })
    const record = messageRecord(world, island, channel, message, user.uid)
    publish.channel(island, channel, ITEM.chat, messageRecord(world, island, channel, message))
    return { islandChannelCmt: record }
  },
}
