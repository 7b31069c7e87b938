import { ITEM } from '../codes'
import type { Endpoints } from '../http'
import { pageOf } from '../paging'
import { playingGame } from '../records'
import { games as titles } from '../seed/people'
import type { World } from '../world'

const library = ({ origin }: World) =>
  titles.map((title, index) => ({
    id: index + 1,
    gameId: index + 1,
    title,
    titleCN: title,
    name: title,
    exe: `game${index + 1}.exe`,
    icon: `${origin}/picture/icon/${index + 1}.svg`,
    iconUrl: `${origin}/picture/icon/${index + 1}.svg`,
  }))

export const games: Endpoints = {
  '/pc/games/library': { open: ({ world }) => ({ list: library(world) }) },
  '/pc/games/already/list': ({ user }) => ({
    list: user.playing
      ? [{ ...user.playing, gameId: user.playing.id, totalTime: user.playing.playedMs, endTime: Date.now() }]
      : [],
  }),
  '/pc/games/report/show'({ fields, user, world, publish }) {
    const known = library(world).find(({ id }) => id === Number(fields.id))
    const name = known?.title ?? fields.gameName
    const since = Number(fields.beginTime) || Date.now()
    user.playing = name
      ? { id: known?.id ?? 0, name, iconUrl: known?.iconUrl ?? '', playedMs: 0, since }
      : undefined
    const game = playingGame(user)
    for (const island of world.islandsOf(user.uid)) {
      const change = {
        islandId: island.id,
        userId: user.uid,
        status: Number(Boolean(name)),
        content: name ?? '',
      }
      publish.island(island, ITEM.playingGame, { ...change, playingGameVO: game.playingGameVO })
    }
  },
  '/pc/games/report/status': () => undefined,
  '/pc/games/report/error/info': () => undefined,
  '/pc/games/report/include/game': () => undefined,
  '/gamelib/platform/types': { open: () => ({ list: [{ id: 1, name: '电脑' }] }) },
  '/gamelib/list': {
    open: ({ fields, world }) => pageOf(library(world), fields.context, Number(fields.size) || 20),
  },
  '/gamelib/search': {
    open: ({ fields, world }) =>
      pageOf(
        library(world).filter(({ title }) => title.includes(fields.query ?? '')),
        fields.context,
        Number(fields.size) || 20,
      ),
  },
}
