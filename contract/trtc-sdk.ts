import type { VoiceSdkDevice } from './voice-sdk'

/** What the client uses of the TRTC voice SDK; like that of the other one it reaches the page as plain functions. */
export interface TrtcRoom {
  sdkAppId: number
  userId: string
  userSig: string
  /** 0 for a room that is named by text. */
  roomId: number
  strRoomId: string
  role: number
}

export interface TrtcCalls {
  setLogDirPath(folder: string): void
  destroy(): void
  enterRoom(room: TrtcRoom, scene: number): void
  exitRoom(): void
  startLocalAudio(quality: number): void
  stopLocalAudio(): void
  muteAllRemoteAudio(mute: boolean): void
  enableAudioVolumeEvaluation(interval: number): void
  /** With the path of a program it captures that one alone. */
  startSystemAudioLoopback(path?: string): void
  stopSystemAudioLoopback(): void
  /** Takes JSON text. */
  callExperimentalAPI(call: string): void

  setAudioCaptureVolume(volume: number): void
  setAudioPlayoutVolume(volume: number): void
  setRemoteAudioVolume(userId: string, volume: number): void

  getMicDevicesList(): VoiceSdkDevice[]
  getSpeakerDevicesList(): VoiceSdkDevice[]
  getCurrentMicDevice(): VoiceSdkDevice | undefined
  getCurrentSpeakerDevice(): VoiceSdkDevice | undefined
  setCurrentMicDevice(deviceId: string): void
  setCurrentSpeakerDevice(deviceId: string): void
  startMicDeviceTest(interval: number): void
  stopMicDeviceTest(): void
}

/** Members of the SDK's own enumerations, which alone know their values. */
export interface TrtcCodes {
  TRTCRoleAnchor: number
  TRTCAppSceneVoiceChatRoom: number
  TRTCAudioQualityDefault: number
  TRTCQuality_Poor: number
  TRTCQuality_Bad: number
  TRTCDeviceStateAdd: number
  TRTCDeviceStateRemove: number
  TRTCDeviceTypeMic: number
  TRTCDeviceTypeSpeaker: number
}

interface TrtcQuality {
  userId: string
  /** The higher, the worse. */
  quality: number
}

/** The events with their arguments. The own user has an empty id. */
export interface TrtcEvents {
  /** How long it took, or a negative code when the room was refused. */
  onEnterRoom: [result: number]
  onRemoteUserEnterRoom: [userId: string]
  onUserAudioAvailable: [userId: string, isAvailable: boolean]
  onNetworkQuality: [own: TrtcQuality, users: TrtcQuality[]]
  /** Volumes go from 0 to 100. */
  onUserVoiceVolume: [
    speakers: { userId: string; volume: number }[] | undefined,
    count: number,
    totalVolume: number,
  ]
  onDeviceChange: [deviceId: string, deviceType: number, deviceState: number]
  onTestMicVolume: [volume: number]
  onStatistics: [
    statistics: {
      rtt: number
      upLoss: number
      localStatisticsArray: { audioBitrate: number }[]
      localStatisticsArraySize: number
    },
  ]
}

export interface TrtcEngine extends TrtcCalls {
  readonly codes: TrtcCodes
  /** Hears an event until the function that it gives is called. */
  listen<K extends keyof TrtcEvents>(event: K, listener: (...values: TrtcEvents[K]) => void): () => void
}
