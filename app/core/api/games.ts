import { apiClient } from '../requests/http'
import type { CursorList, CursorPage, Id } from './common'

/** An entry of the library by which the host recognises running games. */
export interface LibraryGame {
  id: number
  title: string
  titleCN?: string
  icon?: string
  [detail: string]: unknown
}

export const fetchGameLibrary = () => apiClient.post<{ list: LibraryGame[] }>('/pc/games/library')
/** Which game the user's status shows: one of the library, or a program by name; without fields none. */
export const reportShowGame = (fields: { id?: Id; gameName?: string; beginTime?: number } = {}) =>
  apiClient.post('/pc/games/report/show', fields)
/** A game of the library started or ended. */
export const reportGameStatus = ({ id, isStart }: { id: Id; isStart: boolean }) =>
  apiClient.post('/pc/games/report/status', { id, isStart: isStart ? 1 : 0 })

/** The games of the library that the user has played; times in milliseconds. */
export const getAlreadyIncludedGames = () =>
  apiClient.post<{
    list: { id: number; gameId: number; name: string; totalTime: number; endTime: number }[]
  }>('/pc/games/already/list')
/** Reports a wrong entry of the library. */
export const reportGameErrorInfo = (fields: { gameId: Id; info: string }) =>
  apiClient.post('/pc/games/report/error/info', fields)
/** Asks for a game to be added to the library. */
export const reportIncludeGame = (fields: {
  titleCN: string
  exe?: string
  description?: string
  picUrl?: string
}) => apiClient.post('/pc/games/report/include/game', fields)

// The catalogue of all games.
export interface Game {
  id: number
  title: string
  titleCN?: string
}
type GameList = CursorList<Game>

export const getGamePlatformTypes = () =>
  apiClient.post<{ list: { id: number; name: string }[] }>('/gamelib/platform/types')
export const getGameLibList = (fields: CursorPage & { platformId?: Id }) =>
  apiClient.post<GameList>('/gamelib/list', fields)
export const searchGameLib = (fields: CursorPage & { query: string }) =>
  apiClient.post<GameList>('/gamelib/search', fields)
