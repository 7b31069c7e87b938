import type { ISLAND_MQTT_SUB_TYPE, PRIVATE_CHAT_SUB_TYPE } from '../api/broker-items'
import type { Island } from './island'
import type { IslandMember } from './member'
import type { ChatMessage } from './conversation'
import type { ChannelMessage, GiftCount, TopMessageInfo } from './message'
import type { SocialCard } from './social-card'
import type { Flag, OnlineState, WornPoap } from './user'
import type { VoiceMember } from './voice'

/** What an item is about; each kind has some of these. */
interface Place {
  id?: number
  uid?: number
  islandId?: number
  channelId?: number
  islandChannelId?: number
}

/** What happens to a member of a voice channel; each kind has some of the fields beside the member's own. */
export interface VoiceItem extends VoiceMember {
  id?: number
  islandId: number
  channelId: number
  /** Whom a manager's request, or the answer to it, is for. */
  userId?: number
  /** Raised hands. */
  applyMicNum?: number
  operationUid?: number
  operationNickName?: string
  operatorNickName?: string
  /** A manager has done it. */
  fromKick?: Flag
  /** The user has gone on with another client. */
  mutex?: Flag
  /** In an item about the right to speak, 1 forbids it; in one about a toast, this chooses the text. */
  type?: number
  toast?: string
  errMsg?: string
}

/** Tells of a user who comes online or goes, with the island's figures. */
export type PresenceItem = OnlineState &
  Partial<IslandMember> & { memberCount?: number; onlineMemberCount?: number }

export interface ReactionUpdate {
  channelCmtIds: string
  reaction: string
  /** The new total. */
  count: number
  /** Who reacted; `type` is 1 when the reaction was added. */
  uid: number
  type: number
}

/** What the items of islands and their channels carry, by the name of their sub-type. */
interface Payloads {
  system: ChannelMessage & { text?: string }
  chat: ChannelMessage
  delete_chat: ChannelMessage
  update_reaction: Partial<ChannelMessage> & { reactionUpdate?: ReactionUpdate }
  /** What a post of an article channel begins with, and its id. */
  article: Partial<ChannelMessage>
  update_channel_message: ChannelMessage
  top_channel_message: ChannelMessage & Partial<TopMessageInfo>
  cancel_top_channel_message: ChannelMessage
  violation_message: Partial<ChannelMessage>
  give_gifts: GiftCount & { targetId: number | string }
  gifts_open: { isGiftsOpen?: Flag }
  user_poap_wear_change: { inUsePoapInfo?: WornPoap }

  /** The JSON text of the ids of channels that are gone. */
  sort_channel: { deleteChannelIds?: string }
  member_join: Partial<IslandMember>
  member_update: { member?: Partial<IslandMember> }
  member_audit_success: Island
  join_island_on_other_client: Island
  user_online_status_change: PresenceItem
  user_playing_game_change: { userId?: number; status?: number; content?: string; playingGameVO?: unknown }
  user_block: { blockUid?: number }
  channel_notify_setting_change: { notifySetting?: number }
  island_notify_setting_change: { notifySetting?: number }
  open_social_card: { config?: SocialCard | null }
  close_social_card: { config?: SocialCard | null }
  airdrop_open: { poapId?: number }
  resource_channel_batch_publish_percent: { channelId: number | string; processedNum: number; total: number }
  resource_channel_import_data_status: { tableId: number | string; importStatus: number; message?: string }

  join_voice_channel: VoiceItem
  quit_voice_channel: VoiceItem
  switch_mic_status: VoiceItem
  switch_speak_status: VoiceItem
  voice_move_member: VoiceItem
  voice_move_member_success: VoiceItem
  voice_move_member_fail: VoiceItem
  voice_down_mic: VoiceItem
  voice_up_mic: VoiceItem
  voice_hands_up: VoiceItem
  voice_invite_user_up_mic: VoiceItem
  voice_invite_user_up_mic_no_response: VoiceItem
  voice_invite_user_up_mic_user_reject: VoiceItem
  voice_hands_up_admin_reject: VoiceItem
  voice_invite_user_open_mic: VoiceItem
  voice_user_reject_open_mic: VoiceItem
  voice_user_can_speak: VoiceItem
  voice_user_mic_invalid: VoiceItem
  voice_toast: VoiceItem
  voice_pattern_change: { voicePattern?: number }
  start_report_tower_user_speak_status: { towerChannelId: number }
  voice_tag_change: Pick<VoiceMember, 'voiceTagIds' | 'voiceTagTitle' | 'voiceTagColor'>
}

type SubTypes = typeof ISLAND_MQTT_SUB_TYPE
type ItemName = keyof SubTypes
type PayloadOf<Name extends ItemName> = Name extends keyof Payloads
  ? Payloads[Name] & Omit<Place, keyof Payloads[Name]>
  : Place

/** A live item of an island, as the broker delivers it; its sub-type tells what it carries. */
export type MqttMessage<Name extends ItemName = ItemName> = {
  [Each in Name]: { baseType: number; subType: SubTypes[Each]; msg: PayloadOf<Each> }
}[Name]

/** What to do with the items of some sub-types. `Context` comes before what an item carries. */
export type ItemHandlers<Context extends unknown[] = []> = {
  [Name in ItemName as SubTypes[Name]]?: (...given: [...Context, PayloadOf<Name>]) => unknown
}

interface PrivatePayloads {
  chat: ChatMessage
  recallMsg: { conversationId: number; messageId?: number | string; id?: number | string }
  readMsg: { conversationId: number }
  /** Only the user sees this message of a channel. */
  channelsPrivateChat: ChannelMessage
}

/** A live item of the private chats. */
export type PrivateItem<Name extends keyof PrivatePayloads = keyof PrivatePayloads> = {
  [Each in Name]: {
    baseType: number
    subType: (typeof PRIVATE_CHAT_SUB_TYPE)[Each]
    msg: PrivatePayloads[Each]
  }
}[Name]

/** A broker item whose kind has not been looked at yet. */
export interface BrokerItem {
  baseType: number
  subType: number
  msg: object
}
