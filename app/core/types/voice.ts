import type { Flag, UserBrief } from './user'

/** The service's record of a user's presence in a voice channel. */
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
  canSpeak?: Flag
  /** 1 open, 0 closed. */
  micStatus?: number
  spkStatus?: number
  /** A `VOICE_ROLE` value: the place in the microphone queue of meeting mode. */
  micSortStatus?: number
  lastUpdateTime?: number
  micInvalid?: Flag
  voiceTagIds?: string
  voiceTagTitle?: string
  voiceTagColor?: string

  // Client marks.
  /** A manager's move waits for the member's answer. */
  loading?: boolean
  fromChannelId?: number
  /** A speaking user who is not listed yet. */
  unKnownUser?: boolean
  qualityPoor?: 'green' | 'yellow' | 'red'
}

/** A microphone or playback device as the voice engine lists it. */
export interface AudioDevice {
  deviceId: string
  label?: string
  isDefault?: boolean
}

/** The saved voice settings; switches are 1 or 0. */
export interface VoiceSettings {
  /** Empty means the system's default device. */
  deviceMicId: string
  devicePlaybackId: string
  isDefaultMic: boolean
  isDefaultPlayback: boolean
  outputVolume: number
  inputVolume: number
  /** 1 open microphone, 0 push-to-talk. */
  autoSpeak: number
  /** The push-to-talk key. */
  keyButtonSpeak: string
  keyCodeButtonSpeak: number
  /** The key that toggles the microphone. */
  keySwitchSpeak: string
  keyCodeSwitchSpeak: number
  /** The key that toggles the speaker. */
  keySwitchMute: string
  keyCodeSwitchMute: number
  /** Echo cancellation, noise reduction, gain control and AI noise suppression. */
  replyEliminate: number
  noiseReduction: number
  enhancement: number
  deepLearningDenoise: number
}
