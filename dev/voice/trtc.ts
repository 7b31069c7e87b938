/*
 * Offers the calls and events of the TRTC SDK on top of an `AgoraEngine`. Calls go down to the
 * engine with their arguments converted; the engine's events come back through listeners set in
 * the constructor, which rename them, convert their values and pass them to `#emit`. Users are
 * strings on this side and numbers on the engine's, and volumes reach 100 here but 255 there.
 * Whether entry succeeded comes by a callback of its own, not by an engine event.
 */
import type { TrtcCalls, TrtcCodes, TrtcEvents, TrtcRoom } from '../../contract/trtc-sdk'
import { AgoraEngine } from './agora'
import type { MusicPlayers } from './music'

const REFUSED = -3340

const codes: TrtcCodes = {
  TRTCRoleAnchor: 20,
  TRTCAppSceneVoiceChatRoom: 3,
  TRTCAudioQualityDefault: 2,
  TRTCQuality_Poor: 3,
  TRTCQuality_Bad: 4,
  TRTCDeviceStateAdd: 0,
  TRTCDeviceStateRemove: 1,
  TRTCDeviceTypeMic: 0,
  TRTCDeviceTypeSpeaker: 1,
}

type Event = keyof TrtcEvents
type Listener = (...values: unknown[]) => void

/** The client of the TRTC SDK, which speaks a language of its own and works like the other one. */
class TrtcCloud implements TrtcCalls {
  readonly #engine: AgoraEngine
  readonly #listeners = new Map<Event, Set<Listener>>()
  /**
   * Decides which event the engine's volume reports turn into.
   */
  #isTesting = false

  constructor(service: string, music: MusicPlayers) {
    // One event tells both outcomes: 1 for being in, the negative code for a refusal.
    this.#engine = new AgoraEngine(service, music, (isIn) => this.#emit('onEnterRoom', isIn ? 1 : REFUSED))
    // The engine uses 0 for the user's own entry, which becomes an empty string; 10001 becomes
    // '10001'.
    const idOf = (uid: number) => (uid ? String(uid) : '')
    // 255 becomes 100, and 128 becomes 50.
    const toPercent = (volume: number) => Math.round((volume / 255) * 100)

    this.#engine.addListener('onUserJoined', (_, uid) => this.#emit('onRemoteUserEnterRoom', idOf(uid)))
    // Somebody who goes is reported as having no audio any more, the same event that muting
    // causes.
    this.#engine.addListener('onUserOffline', (_, uid) =>
      this.#emit('onUserAudioAvailable', idOf(uid), false),
    )
    this.#engine.addListener('onUserMuteAudio', (_, uid, muted) =>
      this.#emit('onUserAudioAvailable', idOf(uid), !muted),
    )
    this.#engine.addListener('onNetworkQuality', (_, uid, quality) => {
      const entry = { userId: idOf(uid), quality }
      // The engine reports one user at a time, so the same entry is given alone and as a list of
      // one.
      this.#emit('onNetworkQuality', entry, [entry])
    })
    this.#engine.addListener('onAudioVolumeIndication', (_, speakers = [], count, total) => {
      const own = speakers.find(({ uid }) => uid === 0)
      // During a microphone test only the own level goes out, 0 if the report has no own entry,
      // and `onUserVoiceVolume` stays silent.
      if (this.#isTesting) return this.#emit('onTestMicVolume', toPercent(own?.volume ?? 0))
      const users = speakers.map(({ uid, volume }) => ({ userId: idOf(uid), volume: toPercent(volume) }))
      this.#emit('onUserVoiceVolume', users, count, toPercent(total))
    })
    // The two sides number device types the other way round: the engine's 0 is a speaker, which is
    // 1 in `codes`. So type 0 with state 0 goes out as type 1, state 0.
    this.#engine.addListener('onAudioDeviceStateChanged', (deviceId, type, state) => {
      const { TRTCDeviceTypeMic, TRTCDeviceTypeSpeaker, TRTCDeviceStateAdd, TRTCDeviceStateRemove } = codes
      this.#emit(
        'onDeviceChange',
        deviceId,
        type === 0 ? TRTCDeviceTypeSpeaker : TRTCDeviceTypeMic,
        state === 0 ? TRTCDeviceStateAdd : TRTCDeviceStateRemove,
      )
    })
    this.#engine.addListener('onRtcStats', (_, stats) =>
      this.#emit('onStatistics', {
        rtt: stats.lastmileDelay,
        upLoss: stats.rxPacketLossRate,
        localStatisticsArray: [{ audioBitrate: stats.txAudioKBitRate }],
        localStatisticsArraySize: 1,
      }),
    )
    this.#engine.enableAudio()
  }

  #emit<K extends Event>(event: K, ...values: TrtcEvents[K]): void {
    // The loop runs over the live set: a listener may take itself off while it is called, and one
    // added meanwhile is called in the same round.
    for (const listener of this.#listeners.get(event) ?? []) listener(...values)
  }
  on(event: Event, listener: Listener): void {
    // As this is a set, a function registered twice is called once, and a single `off` removes it.
    this.#listeners.set(event, (this.#listeners.get(event) ?? new Set()).add(listener))
  }
  off(event: Event, listener: Listener): void {
    this.#listeners.get(event)?.delete(listener)
  }
  destroy = () => this.#engine.release()
  setLogDirPath = () => {}

  enterRoom({ sdkAppId, userSig, strRoomId, userId }: TrtcRoom): void {
    // The app id is known only now, so the engine is initialized here, before it joins.
    this.#engine.initialize({ appId: String(sdkAppId) })
    // The user id has to be numeric text, as the engine takes a number.
    this.#engine.joinChannel(userSig, strRoomId, Number(userId))
  }
  exitRoom = () => void this.#engine.leaveChannel()
  /**
   * Starting and stopping the own audio only changes the mute state at the engine; the channel is
   * not left.
   */
  startLocalAudio = () => void this.#engine.muteLocalAudioStream(false)
  stopLocalAudio = () => void this.#engine.muteLocalAudioStream(true)
  muteAllRemoteAudio = (mute: boolean) => void this.#engine.muteAllRemoteAudioStreams(mute)
  enableAudioVolumeEvaluation = (interval: number) => void this.#engine.enableAudioVolumeIndication(interval)
  startSystemAudioLoopback = () => void this.#engine.enableLoopbackRecording(true)
  stopSystemAudioLoopback = () => void this.#engine.enableLoopbackRecording(false)

  setAudioCaptureVolume = (volume: number) => void this.#engine.adjustRecordingSignalVolume(volume)
  setAudioPlayoutVolume = (volume: number) => void this.#engine.adjustPlaybackSignalVolume(volume)
  setRemoteAudioVolume = (userId: string, volume: number) =>
    void this.#engine.adjustUserPlaybackSignalVolume(Number(userId), volume)

  get #devices() {
    return this.#engine.getAudioDeviceManager()
  }
  getMicDevicesList = () => this.#devices.enumerateRecordingDevices()
  getSpeakerDevicesList = () => this.#devices.enumeratePlaybackDevices()
  /**
   * Gives undefined when the chosen device is not in the list, for instance after it was
   * unplugged.
   */
  getCurrentMicDevice = () =>
    this.getMicDevicesList().find(({ deviceId }) => deviceId === this.#devices.getRecordingDevice())
  getCurrentSpeakerDevice = () =>
    this.getSpeakerDevicesList().find(({ deviceId }) => deviceId === this.#devices.getPlaybackDevice())
  setCurrentMicDevice = (deviceId: string) => void this.#devices.setRecordingDevice(deviceId)
  setCurrentSpeakerDevice = (deviceId: string) => void this.#devices.setPlaybackDevice(deviceId)
  startMicDeviceTest(interval: number): void {
    // Set before the reports are switched on, so that the first one already counts as part of the
    // test.
    this.#isTesting = true
    this.#engine.enableAudioVolumeIndication(interval)
    this.#devices.startAudioDeviceLoopbackTest()
  }
  stopMicDeviceTest(): void {
    // Reports that come after this go to `onUserVoiceVolume` again.
    this.#isTesting = false
    this.#devices.stopAudioDeviceLoopbackTest()
  }

  /** The three calls come one by one, and the browser knows each of them as a switch. */
  callExperimentalAPI(call: string): void {
    const { api, params } = JSON.parse(call) as { api: string; params: { enable: number; level: number } }
    const names: Record<string, string> = {
      enableAudioANS: 'ns',
      enableAudioAGC: 'agc',
      enableAudioAEC: 'aec',
    }
    // Both have to be above 0: `enable` 1 with `level` 0 means off.
    const isOn = params.enable > 0 && params.level > 0
    // `enableAudioANS` with `enable` 1 and `level` 60 becomes {"che.audio.enable.ns":true}.
    this.#engine.setParameters(JSON.stringify({ [`che.audio.enable.${names[api]}`]: isOn }))
  }
}

/** What `require` gives for the TRTC SDK. */
export const createTrtcSdk = (service: string, music: MusicPlayers) => ({
  default: class extends TrtcCloud {
    /**
     * The SDK's class is constructed without arguments, so service and music come from the
     * enclosing function. Each instance has an engine of its own, but they share the music.
     */
    constructor() {
      super(service, music)
    }
  },
  TRTCParams: class {},
  codes,
})
