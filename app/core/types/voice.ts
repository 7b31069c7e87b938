import type { UserBrief } from './user'

/** The service's record of a user in a voice channel. */
export interface VoiceState {
  channelId: number
  uid: number
  islandId?: number
  /** A `VOICE_ROLE` value in meeting mode. */
  micSortStatus?: number
}

/** A row of a voice channel's member list. */
export interface VoiceMember extends UserBrief {
  channelId?: number
  micSortStatus?: number
}
