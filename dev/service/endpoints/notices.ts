import type { Endpoints } from '../http'
import { pageOf } from '../paging'
import type { Account } from '../types'
import { perWorld, type World } from '../world'
import { reviewable } from './joining'

const NOTICE = { reply: 2, follow: 4, application: 8, mention: 10 } as const
const DAY = 86_400_000

const from = (world: World, uid: number, fromIslandId = 0) => {
  const { nickName = '', avatarUrl = '' } = world.accounts.get(uid) ?? {}
  return { fromUid: uid, fromNickName: nickName, fromAvatarUrl: avatarUrl, fromIslandId, usingNftAvatar: 0 }
}

/** What others did that concerns a user, newest first. */
function noticesOf(world: World, user: Account) {
  const said = world.islandsOf(user.uid).flatMap((island) =>
    island.channels.flatMap(({ id: channelId, messages }) =>
      messages.flatMap(({ uid, ids, content, referencedIds, createTime }) => {
        const answered = messages.find((one) => one.ids === referencedIds && one.uid === user.uid)
        if (uid === user.uid || (!answered && !content.includes(`<@!${user.uid}>`))) return []
        return {
          ...from(world, uid, island.id),
          type: answered ? NOTICE.reply : NOTICE.mention,
          content: content.replaceAll(`<@!${user.uid}>`, `@${user.nickName}`),
          relatedContent: answered?.content ?? island.title,
          schemeUrl: `kivolive://channel?id=${channelId}&islandId=${island.id}&start=${ids}`,
          createTime,
        }
      }),
    ),
  )
  const applied = reviewable(world, user).map(({ id, uid, islandId, reason, status, lastUpdateTime }) => ({
    ...from(world, uid),
    type: NOTICE.application,
    content: reason,
    relatedId: id,
    extInfo: { status, islandId },
    createTime: lastUpdateTime,
  }))
  const followed = [...world.accounts.values()]
    .filter(({ follows }) => follows.includes(user.uid))
    .map(({ uid }) => ({
      ...from(world, uid),
      type: NOTICE.follow,
      extInfo: { relationship: Number(user.follows.includes(uid)) },
      createTime: Date.now() - DAY,
    }))
  return [...said, ...applied, ...followed].sort((a, b) => b.createTime - a.createTime)
}

/** When each user last opened the list; what there was at the start is no news. */
const opened = perWorld(() => ({ start: Date.now(), times: new Map<number, number>() }))

function countUnread(world: World, user: Account) {
  const { start, times } = opened(world)
  const unread = noticesOf(world, user).filter(
    ({ createTime }) => createTime > (times.get(user.uid) ?? start),
  )
  const reply = unread.filter(({ type }) => type === NOTICE.reply).length
  return { total: unread.length, general: unread.length - reply, comment: 0, reply, like: 0 }
}

export const notices: Endpoints = {
  '/animalCrossing/notification/status': ({ user, world }) => ({ status: countUnread(world, user) }),
  '/animalCrossing/notification/list'({ fields, user, world }) {
    opened(world).times.set(user.uid, Date.now())
    return pageOf(noticesOf(world, user), fields.context, Number(fields.size) || 20)
  },
}
