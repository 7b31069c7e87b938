/*
 * Answers requests that gadget pages have in common: profile edits, following, channels, roles,
 * kicking and forwarding. Handlers find their island, channel or member through the lookup
 * helpers, some of which are given a required permission, then change the world's objects and
 * shape replies with the record helpers. Following is stored on the follower's account alone, so a
 * list of followers is found by scanning all accounts.
 */
import type { AnimalPassport } from '../../../app/core/types'
import { ITEM, MESSAGE, PERMISSION, STATUS } from '../codes'
import { refuse, type Call, type Endpoints } from '../http'
import { channelFor, islandFor, islandOf, memberOf } from '../lookup'
import { removeMember } from '../membership'
import { pageOf } from '../paging'
import { may } from '../permissions'
import { briefRecord, channelRecord, flag, messageRecord, roleRecord, rolesOf } from '../records'
import type { Account, Island } from '../types'
import { isEditor } from './posts'

const page = ({ fields, user }: Call, accounts: (Account | undefined)[]) => {
  // Unknown accounts are dropped before paging, so they take up no places on a page.
  const known = accounts.filter((account) => account !== undefined)
  const { list, ...rest } = pageOf(known, fields.context, Number(fields.size) || 20)
  return {
    ...rest,
    list: list.map((account) => ({
      ...briefRecord(account),
      sign: account.sign,
      relationship: flag(user.follows.includes(account.uid)),
    })),
  }
}

function setFollowed({ fields, user, world }: Call, isFollowed: boolean) {
  const uid = Number(fields.toUid)
  if (!world.accounts.has(uid)) refuse(STATUS.refused, '用户不存在')
  // Removing first keeps the uid from appearing twice; following again just moves it to the end.
  user.follows = user.follows.filter((one) => one !== uid)
  if (isFollowed) user.follows.push(uid)
}

/**
 * The passport fields that an account may change through `updateAccountInfo`.
 */
const PASSPORT = ['acIsland', 'acHemisphere', 'acFruit', 'acNo', 'acRegisterDate', 'acRelatedTid']

/** The rights that older pages know, each a bit in this order. */
export const BASE_RIGHTS = [
  PERMISSION.MANAGE_MEMBERS,
  PERMISSION.MANAGE_CHANNELS,
  PERMISSION.MANAGE_MESSAGES,
  PERMISSION.MENTION,
  PERMISSION.MANAGE_ROLES,
]
/**
 * Packs the rights into one number: a member who may manage members (place 0) and messages (place
 * 2) gets 1 + 4 = 5. Reordering `BASE_RIGHTS` would change the meaning of each bit.
 */
const baseBits = (island: Island, uid: number) =>
  BASE_RIGHTS.reduce((bits, right, place) => bits | (may(island, uid, right) ? 1 << place : 0), 0)

/** What every gadget page may ask, whatever it is for. */
export const gadgetPages: Endpoints = {
  '/animalCrossing/checkEditorRole': ({ user }) => ({ status: Number(isEditor(user)) }),
  '/animalCrossing/updateAccountInfo'({ fields, user }) {
    const given = Object.entries(JSON.parse(fields.accountJson ?? '{}') as Partial<Account & AnimalPassport>)
    // Runs before any assignment, so a refused request leaves the account as it was. A request
    // without `nickName` passes.
    if (given.some(([name, value]) => name === 'nickName' && !String(value).trim()))
      refuse(STATUS.refused, '昵称不能为空')
    // Keeps listed names only, so a `uid` or `follows` in the JSON never reaches the account. Null
    // values are skipped, while empty strings are kept and can clear a field.
    const known = (names: string[]) =>
      Object.fromEntries(given.filter(([name, value]) => names.includes(name) && value != null))
    Object.assign(user, known(['nickName', 'avatarUrl', 'sign', 'province', 'city', 'sex']))
    // Merged over the old passport, so fields that were not sent keep their values.
    user.passport = { ...user.passport, ...known(PASSPORT) }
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
    return { list: rolesOf(island, member).map(roleRecord), basePermission: baseBits(island, member.uid) }
  },
  '/island/kick'(call) {
    const island = islandFor(call, PERMISSION.MANAGE_MEMBERS)
    const { uid } = memberOf(island, Number(call.fields.kickUid))
    // The owner cannot be removed, even by their own request.
    if (uid === island.uid) refuse(STATUS.noPermission, '不能移出群主')
    removeMember(call.world, call.publish, island, uid)
  },
  /** A card that leads to a gadget's content. */
  '/island/forward'(call) {
    const { fields, user, world, publish } = call
    // This address has no channel in its path, so the form's target channel is put where
    // `channelFor` gets its parameters.
    const params = { channelId: fields.targetIslandChannelId ?? '' }
    const { island, channel } = channelFor({ ...call, params }, PERMISSION.SEND_MESSAGES)
    const message = world.addMessage(channel, {
      uid: user.uid,
      type: MESSAGE.repost,
      content: fields.content ?? '',
      extra: {
        relatedType: Number(fields.relatedType) || 0,
        relatedContent: fields.relatedContent ?? '',
        relatedImageUrl: fields.relatedImageUrl ?? '',
        relatedJumpUrl: fields.relatedJumpUrl ?? '',
      },
    })
    const record = messageRecord(world, island, channel, message, user.uid)
    // Published without a viewer's uid because it goes to the channel; the record made for the
    // sender is only returned to them.
    publish.channel(island, channel, ITEM.chat, messageRecord(world, island, channel, message))
    return { islandChannelCmt: record }
  },
}
