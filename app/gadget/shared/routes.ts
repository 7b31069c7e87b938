/**
 * Views that many pages share. The tables fix their addresses, names and order; a view joins its route by the name of
 * its file, anywhere below this folder, and loads when it is first shown.
 */
import type { RouteRecordRaw } from 'vue-router'

const files = import.meta.glob('./**/*.vue')

const viewOf = (name: string) => {
  const file = Object.keys(files).find((path) => path.endsWith(`/${name}.vue`))
  return file ? files[file] : undefined
}

/** The routes of a table whose views exist. */
const routes = (table: Record<string, string>): RouteRecordRaw[] =>
  Object.entries(table).flatMap(([path, name]) => {
    const component = viewOf(name)
    return component ? [{ path, name, component }] : []
  })

/** A short address of an earlier link; its parameters go along. */
const redirect = (path: string, name: string): RouteRecordRaw => ({ path, redirect: { name } })

export const feedsRoutes = routes({
  '/feeds/detail': 'FeedsDetail',
  '/feeds/comment': 'FeedsComment',
  '/feeds/create': 'FeedsCreate',
})
export const feedsDetailRedirect = redirect('/detail', 'FeedsDetail')
export const feedsCommentRedirect = redirect('/comment', 'FeedsComment')
export const feedsCreateRedirect = redirect('/create', 'FeedsCreate')

export const genshinRoutes = routes({
  '/genshin/cards': 'GenshinCards',
  '/genshin/cards/edit': 'GenshinCardsEdit',
  '/genshin/tag/list': 'GenshinTagList',
  '/genshin/handbook/role': 'GenshinHandbookRole',
})

export const sharedRoutes: RouteRecordRaw[] = [
  ...feedsRoutes,
  ...routes({
    '/user/cards': 'UserCards',
    '/user/cards/detail': 'UserCardsDetail',
    '/user/cards/feeds': 'UserCardsFeeds',
    '/user/cards/group': 'UserCardsGroup',
    '/user/cards/add-game-card': 'UserCardsAddGameCard',
  }),
  ...genshinRoutes,
  ...routes({
    '/animal_cross/cards': 'AnimalCrossCards',
    '/animal_cross/cards/edit': 'AnimalCrossCardsEdit',
    '/user/follow': 'UserFollow',
    '/user/edit': 'UserEdit',
    '/user/punish': 'UserPunish',
    '/user/punish/log': 'UserPunishLog',
    '/handbook/item': 'HandbookListItem',
    '/handbook/item2': 'HandbookListItem2',
    '/handbook/village/list': 'HandbookVillageList',
    '/handbook/village/publish_move': 'HandbookVillagePublishMove',
    '/handbook/village/detail': 'HandbookVillageDetail',
    '/handbook/item/detail': 'HandbookItemDetail',
    '/handbook/list': 'HandbookList',
    '/handbook/comparison': 'HandbookComparison',
    '/handbook/comparison/other': 'HandbookComparisonOther',
  }),
]
