/**
 * What the client uses of the Agora voice SDK. The preload script hands it to the page as plain functions, since
 * nothing else passes between their script worlds. Calls answer 0 when the SDK accepted them.
 */
export interface VoiceSdkDevice {
  deviceId: string
  deviceName: string
}

export interface VoiceEngineCalls {
  initialize(context: { appId: string; logConfig: { filePath: string } }): number
  release(): void
  enableAudio(): number
  disableVideo(): number
  setChannelProfile(profile: number): number
  setClientRole(role: number): number
  setAudioProfile(profile: number, scenario: number): number
  /** Takes JSON text. */
  setParameters(parameters: string): number

  joinChannel(token: string, channelName: string, uid: number, options: object): number
  leaveChannel(): number
  muteLocalAudioStream(mute: boolean): number
  muteAllRemoteAudioStreams(mute: boolean): number
  enableLoopbackRecording(on: boolean): number
  setRecordingAudioFrameParameters(
    sampleRate: number,
    channels: number,
    mode: number,
    samplesPerCall: number,
  ): number

  /** Volumes are percentages of the original one. */
  adjustRecordingSignalVolume(volume: number): number
  adjustPlaybackSignalVolume(volume: number): number
  adjustUserPlaybackSignalVolume(uid: number, volume: number): number
  enableAudioVolumeIndication(interval: number, smooth: number, reportVad: boolean): number
}

export interface VoiceDeviceCalls {
  followSystemPlaybackDevice(follow: boolean): number
  followSystemRecordingDevice(follow: boolean): number
  enumerateRecordingDevices(): VoiceSdkDevice[]
  enumeratePlaybackDevices(): VoiceSdkDevice[]
  getRecordingDevice(): string
  getPlaybackDevice(): string
  setRecordingDevice(deviceId: string): number
  setPlaybackDevice(deviceId: string): number
  /** Plays the microphone back and reports its volume as that of user 0. */
  startAudioDeviceLoopbackTest(interval: number): number
  stopAudioDeviceLoopbackTest(): number
}

/** The events with their arguments. Most begin with the connection, which nobody here reads; the own user is 0. */
export interface VoiceEngineEvents {
  onJoinChannelSuccess: [connection: unknown, elapsed: number]
  onUserJoined: [connection: unknown, uid: number, elapsed: number]
  onUserOffline: [connection: unknown, uid: number, reason: number]
  onUserMuteAudio: [connection: unknown, uid: number, muted: boolean]
  /** The higher a quality, the worse it is. */
  onNetworkQuality: [connection: unknown, uid: number, sending: number, receiving: number]
  /** Volumes go from 0 to 255. */
  onAudioVolumeIndication: [
    connection: unknown,
    speakers: { uid: number; volume: number }[] | undefined,
    count: number,
    totalVolume: number,
  ]
  onAudioDeviceStateChanged: [deviceId: string, deviceType: number, deviceState: number]
  onRtcStats: [
    connection: unknown,
    stats: { lastmileDelay: number; rxPacketLossRate: number; txAudioKBitRate: number },
  ]
}

export interface VoiceEngine extends VoiceEngineCalls {
  readonly devices: VoiceDeviceCalls
  /** Hears an event until the function that it gives is called. */
  listen<K extends keyof VoiceEngineEvents>(
    event: K,
    listener: (...values: VoiceEngineEvents[K]) => void,
  ): () => void
  /** Loads the SDK's AI noise suppression. */
  loadNoiseSuppression(): void
  /** Lets the music-capture plug-in add the chosen player's sound; gives whether it could. */
  enableMusicPlugin(): boolean
}
