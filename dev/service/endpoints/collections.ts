import type { Call, Endpoints } from '../http'
import { pageOf } from '../paging'
import { newPost, postRecord, posts, type Post } from '../posts'
import { accounts } from '../seed/people'
import type { Account } from '../types'
import { perWorld, type World } from '../world'

const DELETED = -1

/** The posts that each user keeps, the newest first; one of them its author has deleted. */
const keptPosts = perWorld((world) => {
  const { uid } = world.accountByName(accounts[0]!.nickName)
  const kept = posts(world).slice(0, 5)
  return new Map([[uid, kept.toSpliced(2, 0, newPost(world, { ...kept[0]!, ids: '100' }))]])
})

const keptBy = (world: World, { uid }: Account) => keptPosts(world).get(uid) ?? []
export const isKept = (world: World, post: Post, user: Account) => keptBy(world, user).includes(post)

function release({ params, user, world }: Call) {
  const others = keptBy(world, user).filter(({ ids }) => ids !== params.articleId)
  keptPosts(world).set(user.uid, others)
  return others
}

export const collections: Endpoints = {
  '/user/article/collections'({ fields, user, world }) {
    const { list, ...page } = pageOf(keptBy(world, user), fields.context, Number(fields.size) || 20)
    const record = (post: Post) => {
      const status = posts(world).includes(post) ? post.status : DELETED
      return postRecord(world, { ...post, status }, user.uid)
    }
    return { ...page, list: list.map(record) }
  },
  '/user/article/{articleId}/collect'(call) {
    const post = posts(call.world).find(({ ids }) => ids === call.params.articleId)
    if (post) keptPosts(call.world).set(call.user.uid, [post, ...release(call)])
  },
  '/user/article/{articleId}/collect/cancel': (call) => void release(call),
}
