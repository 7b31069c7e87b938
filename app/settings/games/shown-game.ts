import type { RunningGame } from '@contract/games'
import type { reportShowGame } from '@/core/api'
import { GAME_LIB_TYPE } from '@/core/constants'
import type { PlayingGameState } from '@/core/store/common'

/** Library games and programs that the user added have numbers of their own: only id and kind together name one. */
export const isShownGame = (
  { showGameId, showGameType }: PlayingGameState,
  { id }: Pick<RunningGame, 'id'>,
  kind: number,
) => showGameId === id && showGameType === kind

/** The user's status with this game in it, and what the service is told of that. */
export function showing({ id, title, titleCN, time }: RunningGame, kind: number) {
  const isOfLibrary = kind === GAME_LIB_TYPE.OFFICIAL
  const gameName = titleCN || title
  const request: Parameters<typeof reportShowGame>[0] = isOfLibrary
    ? { id, gameName }
    : { gameName, beginTime: time * 1000 }
  return {
    request,
    state: { showGameId: id, showGameName: gameName, showGameType: kind, isUserSelected: true },
  }
}

/** The status without a game; none is then chosen by itself. */
export const hiding = (kind: number) => ({
  request: {},
  state: { showGameId: 0, showGameName: '', showGameType: kind, isUserSelected: true },
})

const HOUR = 60
const DAY = 24 * HOUR

/** For how long a game has been played that was started so many seconds after the epoch. */
export function formatPlayingTime(start: number | undefined, now: number): string {
  if (!start) return ''
  const minutes = (now / 1000 - start) / 60
  if (minutes < 5) return '刚刚开始'
  if (minutes < HOUR) return `已游玩${Math.floor(minutes)}分钟`
  if (minutes < DAY) return `已游玩${(minutes / HOUR).toFixed(1)}小时`
  return `已游玩超过${Math.min(Math.floor(minutes / DAY), 7)}天`
}
