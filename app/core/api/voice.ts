import { apiClient, path } from '../requests/http'
import type { Channel, Island, NameColor, UserBrief, VoiceMember, VoiceState } from '../types'
import type { CursorList, CursorPage, Id, InChannel, InIsland } from './common'

/** A user's `micSortStatus` in a voice channel in meeting mode. */
export const VOICE_ROLE = { audience: 1, hands_up: 2, anchorman: 3 } as const

/** What `switchVoiceUserMicSort` asks for. */
export const MIC_OPERATION = {
  down_mic: 1,
  hands_up: 2,
  admin_agree_up_mic: 3,
  user_agree_up_mic: 4,
  admin_reject_up_mic: 5,
  user_reject_up_mic: 6,
} as const

type OfVoiceUser = InChannel & { userId: Id }

/** The voice channel in which the service sees the user. */
interface VoicePresence {
  voiceState?: VoiceState
  channel?: Channel
  island?: Island
  voiceMemberCount?: number
  /** Which voice service carries the channel. */
  rtcType?: number
}

export const requestVoiceChannelJoin = ({
  channelId,
  agoraChannelName,
  ...fields
}: InChannel & {
  isReturn?: number
  /** The voice service's name for the channel. */
  agoraChannelName?: string
  micStatus?: number
  account?: Id
  voicePassword?: string
}) =>
  apiClient.post<VoicePresence & { rtcToken: string }>(path`/island/v4/channels/${channelId}/join`, {
    ...fields,
    channelName: agoraChannelName,
  })
export const keepVoiceChannelAlive = ({ channelId }: InChannel) =>
  apiClient.post(path`/island/channel/${channelId}/voice/keepAlive`, {}, { allowToastCode: [] })
export const exitVoiceChannel = ({ channelId }: InChannel) =>
  apiClient.post(path`/island/v3/channels/${channelId}/exit`)
/** A fresh token of the voice service. Callers show a refusal themselves, and ask again. */
export const getVoiceChannelToken = (fields: InChannel & { account: Id; channelName: string }) =>
  apiClient.post<{ token: string; rtcType?: number }>('/api/getVoiceChannelToken', fields, {
    allowToastCode: [],
  })
/** The voice channel that the user was last in. */
export const getRecentlyVoiceStatus = () =>
  apiClient.post<VoicePresence>('/island/channel/recentlyVoiceStatus')
/** Who spoke; `speakJsonArray` is the JSON text of user ids. */
export const reportTowerUserSpeak = (
  fields: InIsland & { speakJsonArray: string; voiceChannelId: Id; towerChannelId: Id },
) => apiClient.post('/clock/tower/user/speak/report', fields)

export const getVoiceChannelUsers = ({ size = 100, ...fields }: InChannel & CursorPage) =>
  apiClient.post<CursorList<VoiceMember> & { voiceMemberCount: number }>('/island/v4/channels/voice/users', {
    ...fields,
    size,
  })

/** `status` is 1 for an open microphone, 0 for a closed one. */
export const switchVoiceUserMic = ({ channelId, userId, status }: OfVoiceUser & { status: number }) =>
  apiClient.post(path`/island/v3/channels/${channelId}/voice/users/${userId}/switch-mic`, { status })
export const switchVoiceUserSpeaker = ({ channelId, userId, status }: OfVoiceUser & { status: number }) =>
  apiClient.post(path`/island/v4/channels/${channelId}/voice/users/${userId}/switch-spk`, { status })
export const kickVoiceUser = ({ channelId, userId }: OfVoiceUser) =>
  apiClient.post(path`/island/v3/channels/${channelId}/voice/users/${userId}/kick`)

// The microphone queue of meeting mode.
/** `status` is a `MIC_OPERATION` value. */
export const switchVoiceUserMicSort = ({ channelId, userId, status }: OfVoiceUser & { status: number }) =>
  apiClient.post<{ voiceState?: VoiceState }>(
    path`/island/v4/channels/${channelId}/voice/users/${userId}/switch-mic-sort`,
    { status },
  )
export const inviteUserToMicSort = ({
  channelId,
  userId,
  directUp = 1,
}: OfVoiceUser & { directUp?: number }) =>
  apiClient.post(path`/island/v4/channels/${channelId}/voice/invite/users/${userId}/mic-sort`, { directUp })
/** Asks a user to open the microphone. */
export const inviteToMic = ({ channelId, userId }: OfVoiceUser) =>
  apiClient.post(path`/island/v4/channels/${channelId}/voice/invite/mic`, { userId })
export const refuseMic = ({ channelId, userId }: OfVoiceUser) =>
  apiClient.post(path`/island/v4/channels/${channelId}/voice/refuse/mic`, { userId })

export interface MicApply extends UserBrief, NameColor {
  voiceTagTitle?: string
  voiceTagColor?: string
}

/** The raised hands of a voice channel. */
export const applyMic = ({ channelId, ...fields }: InChannel & { limit?: number; context?: string }) =>
  apiClient.post<{ applyList: MicApply[]; hasMore: boolean; context: string }>(
    path`/island/v4/channels/${channelId}/voice/apply/mic`,
    fields,
  )
export const refuseAllMicApply = ({ channelId }: InChannel) =>
  apiClient.post(path`/island/v4/channels/${channelId}/voice/refuse/all/apply`)
export const allUnderMic = ({ channelId, voicePassword }: InChannel & { voicePassword?: string }) =>
  apiClient.post(path`/island/v4/channels/${channelId}/voice/all/under/mic`, { voicePassword })

// Moving users between voice channels.
export const moveVoiceUser = ({
  islandId,
  userId,
  channelId,
  toChannelId,
}: InIsland & OfVoiceUser & { toChannelId: Id }) =>
  apiClient.post(
    path`/island/v4/islands/${islandId}/voice/move/users/${userId}/channels/${toChannelId}/apply`,
    {
      fromChannelId: channelId,
    },
  )
export const moveAllVoiceUsers = ({
  islandId,
  fromChannelId,
  toChannelId,
}: InIsland & { fromChannelId: Id; toChannelId: Id }) =>
  apiClient.post(
    path`/island/v4/islands/${islandId}/voice/move/channels/${fromChannelId}/users/to/channels/${toChannelId}/apply`,
  )
/** Accepts being moved. */
export const confirmVoiceMove = ({ islandId, toChannelId }: InIsland & { toChannelId: Id }) =>
  apiClient.post(path`/island/v4/islands/${islandId}/voice/move/channels/${toChannelId}`)
