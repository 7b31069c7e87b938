import type { Endpoints } from '../http'
import { pageOf } from '../paging'
import { postRecord, posts } from '../posts'
import { accounts } from '../seed/people'
import type { Account } from '../types'
import { perWorld, type World } from '../world'

/** A post that its author has deleted. */
const GONE = '100'

/** The posts that each user keeps, the newest first. */
const keptPosts = perWorld((world) => {
  const { uid } = world.accountByName(accounts[0]!.nickName)
  const ids = posts(world)
    .slice(0, 5)
    .map(({ ids }) => ids)
  return new Map([[uid, ids.toSpliced(2, 0, GONE)]])
})

export const keptOf = (world: World, { uid }: Account) => keptPosts(world).get(uid) ?? []

export const collections: Endpoints = {
  '/user/article/collections'({ fields, user, world }) {
    const { list, ...page } = pageOf(keptOf(world, user), fields.context, Number(fields.size) || 20)
    const record = (id: string) => {
      const post = posts(world).find(({ ids }) => ids === id)
      return post ? postRecord(world, post, user.uid) : { ids: id, status: -1 }
    }
    return { ...page, list: list.map(record) }
  },
  '/user/article/{articleId}/collect'({ params, user, world }) {
    const others = keptOf(world, user).filter((id) => id !== params.articleId)
    keptPosts(world).set(user.uid, [params.articleId!, ...others])
  },
  '/user/article/{articleId}/collect/cancel'({ params, user, world }) {
    const others = keptOf(world, user).filter((id) => id !== params.articleId)
    keptPosts(world).set(user.uid, others)
  },
}
