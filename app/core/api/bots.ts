import { BOT_OPEN_API_HOST } from '../constants'
import { apiClient, createHttpClient, type RequestOptions } from '../http'
import type { Id, InIsland } from './common'

const botClient = createHttpClient(BOT_OPEN_API_HOST)

export interface BotInviteInfo {
  /** Who may add the bot: 1 its developer, 2 invited users, 3 everybody. */
  authRange: number
  /** The permission bits that the bot asks for. */
  permissionList: { value: number; desc: string }[]
  /** Whether the signed-in user may add it. */
  allow: boolean
}

export const getBotInviteInfo = (fields: { botUid: Id }) =>
  botClient.post<BotInviteInfo>('/bot/invite/info', fields)
export const addBotToIsland = (
  { islandId, botUid, permission }: InIsland & { botUid: Id; permission: string | 0 },
  options?: RequestOptions,
) => apiClient.post('/island/v4/island/bot/join', { islandId, botUid, permission }, options)
