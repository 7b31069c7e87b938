import type { TrtcCalls, TrtcCodes, TrtcEngine, TrtcEvents, TrtcRoom } from '@contract/trtc-sdk'
import { functionsOf } from './voice-sdk'

interface SdkClient extends TrtcCalls {
  on(event: string, listener: unknown): unknown
  off(event: string, listener: unknown): unknown
}

interface Sdk {
  default: new () => SdkClient
  TRTCParams: new () => TrtcRoom
}

const calls: Record<keyof TrtcCalls, true> = {
  setLogDirPath: true,
  destroy: true,
  enterRoom: true,
  exitRoom: true,
  startLocalAudio: true,
  stopLocalAudio: true,
  muteAllRemoteAudio: true,
  enableAudioVolumeEvaluation: true,
  startSystemAudioLoopback: true,
  stopSystemAudioLoopback: true,
  callExperimentalAPI: true,
  setAudioCaptureVolume: true,
  setAudioPlayoutVolume: true,
  setRemoteAudioVolume: true,
  getMicDevicesList: true,
  getSpeakerDevicesList: true,
  getCurrentMicDevice: true,
  getCurrentSpeakerDevice: true,
  setCurrentMicDevice: true,
  setCurrentSpeakerDevice: true,
  startMicDeviceTest: true,
  stopMicDeviceTest: true,
}

const codes: Record<keyof TrtcCodes, true> = {
  TRTCRoleAnchor: true,
  TRTCAppSceneVoiceChatRoom: true,
  TRTCAudioQualityDefault: true,
  TRTCQuality_Poor: true,
  TRTCQuality_Bad: true,
  TRTCDeviceStateAdd: true,
  TRTCDeviceStateRemove: true,
  TRTCDeviceTypeMic: true,
  TRTCDeviceTypeSpeaker: true,
}

/** The SDK exports its enumerations one by one; their members' names don't repeat. */
function codesOf(sdk: Sdk): TrtcCodes {
  const members = Object.assign({}, ...Object.values(sdk)) as Record<string, number>
  return Object.fromEntries(Object.keys(codes).map((name) => [name, members[name]])) as unknown as TrtcCodes
}

/** Makes the TRTC SDK's client, or nothing where that SDK isn't installed. */
export function createTrtcEngine(load: (name: string) => unknown): TrtcEngine | undefined {
  let sdk: Sdk
  let client: SdkClient
  try {
    sdk = load('trtc-electron-sdk') as Sdk
    client = new sdk.default()
  } catch (error) {
    console.warn('there is no TRTC SDK', error)
    return undefined
  }
  return {
    ...functionsOf<TrtcCalls>(client, calls),
    enterRoom: (room, scene) => client.enterRoom(Object.assign(new sdk.TRTCParams(), room), scene),
    codes: codesOf(sdk),
    listen<K extends keyof TrtcEvents>(event: K, listener: (...values: TrtcEvents[K]) => void) {
      client.on(event, listener)
      return () => void client.off(event, listener)
    },
  }
}
