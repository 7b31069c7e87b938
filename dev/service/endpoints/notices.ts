import type { Endpoints } from '../http'
import { pageOf } from '../paging'
import type { Account } from '../types'
import type { World } from '../world'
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

export const notices: Endpoints = {
  '/animalCrossing/notification/status': () => ({
    status: { total: 0, general: 0, comment: 0, reply: 0, like: 0 },
  }),
  '/animalCrossing/notification/list': ({ fields, user, world }) =>
    pageOf(noticesOf(world, user), fields.context, Number(fields.size) || 20),
}
