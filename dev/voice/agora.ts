import type { VoiceEngineCalls, VoiceEngineEvents } from '../../contract/voice-sdk'
import { DeviceManager } from './devices'
import type { MusicPlayers } from './music'
import { Room } from './room'
import { Microphone, Speaker, Voice, type MicSwitches } from './sound'

const OK = 0
const INVALID_ARGUMENT = -2
const NOT_SUPPORTED = -4
const ALREADY_JOINED = -17

const STATS_INTERVAL = 2000
const DEFAULT_REPORT_INTERVAL = 200

const SWITCHES: Record<string, keyof MicSwitches> = {
  'che.audio.enable.aec': 'echoCancellation',
  'che.audio.enable.ns': 'noiseSuppression',
  'che.audio.enable.agc': 'autoGainControl',
}

/** From 1, excellent, to 5, very bad. */
const qualityOf = (delay: number, lostPercent: number) =>
  1 + [100, 200, 400, 800].filter((limit, step) => delay > limit || lostPercent > 2 * 2 ** step).length

type Event = keyof VoiceEngineEvents
type Listener = (...values: unknown[]) => void

/** The engine of the Agora SDK: everybody in a channel is connected to everybody else by WebRTC. */
export class AgoraEngine implements VoiceEngineCalls {
  readonly #service: string
  readonly #music: MusicPlayers
  readonly #entered: (isIn: boolean) => void
  readonly #listeners = new Map<Event, Set<Listener>>()
  readonly #context = new AudioContext()
  readonly #microphone = new Microphone(this.#context)
  readonly #speaker = new Speaker(this.#context)
  readonly #devices: DeviceManager
  readonly #voices = new Map<number, Voice>()
  /** By user; it lasts from one channel to the next. */
  readonly #loudness = new Map<number, number>()
  #appId = ''
  #room?: Room
  #isMuted = false
  #isDeaf = false
  #overall = 100
  #stopHearingMyself?: () => void
  #sharesAll = false
  #reportInterval = DEFAULT_REPORT_INTERVAL
  #reports?: ReturnType<typeof setInterval>
  #stats?: ReturnType<typeof setInterval>
  #sentBytes = 0

  constructor(service: string, music: MusicPlayers, entered: (isIn: boolean) => void = () => {}) {
    this.#service = service
    this.#music = music
    this.#entered = entered
    music.onCapture = () => this.#shareMusic()
    this.#devices = new DeviceManager(
      this.#microphone,
      this.#speaker,
      (...change) => this.#emit('onAudioDeviceStateChanged', ...change),
      { start: () => this.#startTest(), stop: () => this.#stopTest() },
    )
  }

  #emit<K extends Event>(event: K, ...values: VoiceEngineEvents[K]): void {
    for (const listener of this.#listeners.get(event) ?? []) listener(...values)
  }
  addListener<K extends Event>(event: K, listener: (...values: VoiceEngineEvents[K]) => void): void {
    const others = this.#listeners.get(event) ?? new Set()
    this.#listeners.set(event, others.add(listener as Listener))
  }
  removeListener(event: Event, listener: Listener): void {
    this.#listeners.get(event)?.delete(listener)
  }
  getAudioDeviceManager = () => this.#devices
  getNativeHandle = () => 0

  initialize({ appId }: { appId: string }): number {
    this.#appId = appId
    return appId ? OK : INVALID_ARGUMENT
  }
  /** The first microphone and the first connection take Chromium long, so they are made before anybody waits. */
  enableAudio(): number {
    const connection = new RTCPeerConnection()
    connection.addTransceiver('audio')
    connection
      .setLocalDescription()
      .then(() => connection.close())
      .catch(() => {})
    this.#wake(() => this.#rest())
    return OK
  }
  release(): void {
    this.leaveChannel()
    this.#stopTest()
    this.#devices.release()
    this.#speaker.remove()
    this.#listeners.clear()
    void this.#context.close()
  }

  #isInUse = () => this.#room !== undefined || this.#stopHearingMyself !== undefined

  #wake(then = () => {}): void {
    // The engine may end first.
    this.#context.resume().catch(() => {})
    this.#speaker.isOn = true
    this.#microphone.open().then(then, (error) => console.warn('there is no microphone', error))
  }
  /** Lets the microphone go when nobody needs it any more, and stops counting the silence. */
  #rest(): void {
    if (this.#isInUse()) return
    clearInterval(this.#reports)
    this.#microphone.close()
    this.#speaker.isOn = false
    // The microphone may have opened only after the engine's end.
    if (this.#context.state !== 'closed') void this.#context.suspend()
  }

  joinChannel(token: string, channelName: string, uid: number): number {
    if (!token || !channelName || !uid) return INVALID_ARGUMENT
    if (this.#room) return ALREADY_JOINED
    const address = new URL('/voice', this.#service.replace(/^http/, 'ws'))
    address.search = String(new URLSearchParams({ appId: this.#appId, token, channelName, uid: String(uid) }))
    const start = performance.now()
    const room = new Room(String(address), this.#microphone.track, {
      entered: (isIn) => {
        this.#entered(isIn)
        if (isIn) this.#emit('onJoinChannelSuccess', {}, performance.now() - start)
      },
      heard: (other, stream) => {
        this.#voices.get(other)?.end()
        const loudness = this.#loudness.get(other) ?? 100
        this.#voices.set(other, new Voice(this.#context, this.#speaker, stream, loudness))
        this.#emit('onUserJoined', {}, other, performance.now() - start)
      },
      muted: (other, muted) => this.#emit('onUserMuteAudio', {}, other, muted),
      left: (other) => {
        this.#voices.get(other)?.end()
        this.#voices.delete(other)
        this.#emit('onUserOffline', {}, other, 0)
      },
    })
    room.mute(this.#isMuted)
    this.#room = room
    this.#wake()
    this.#sentBytes = 0
    this.#stats = setInterval(() => void this.#tellStats(room), STATS_INTERVAL)
    this.#report()
    return OK
  }

  leaveChannel(): number {
    clearInterval(this.#stats)
    this.#room?.leave()
    this.#room = undefined
    for (const voice of this.#voices.values()) voice.end()
    this.#voices.clear()
    this.#rest()
    return OK
  }

  muteLocalAudioStream(mute: boolean): number {
    this.#isMuted = mute
    this.#room?.mute(mute)
    return OK
  }
  muteAllRemoteAudioStreams(mute: boolean): number {
    this.#isDeaf = mute
    return this.adjustPlaybackSignalVolume(this.#overall)
  }
  adjustRecordingSignalVolume(volume: number): number {
    this.#microphone.loudness = volume
    return OK
  }
  adjustPlaybackSignalVolume(volume: number): number {
    this.#overall = volume
    this.#speaker.loudness = this.#isDeaf ? 0 : volume
    return OK
  }
  adjustUserPlaybackSignalVolume(uid: number, volume: number): number {
    this.#loudness.set(uid, volume)
    const voice = this.#voices.get(uid)
    if (voice) voice.loudness = volume
    return OK
  }

  enableLoopbackRecording(on: boolean): number {
    this.#sharesAll = on
    this.#shareMusic()
    return OK
  }
  setRecordingAudioFrameParameters(): number {
    this.#shareMusic()
    return OK
  }
  #shareMusic(): void {
    this.#microphone.hasMusic = this.#sharesAll || (this.#music.hasPlugin && this.#music.isCaptured)
  }

  enableAudioVolumeIndication(interval: number): number {
    this.#reportInterval = interval
    if (this.#isInUse()) this.#report()
    return OK
  }
  #report(): void {
    clearInterval(this.#reports)
    this.#reports = setInterval(() => {
      const own = { uid: 0, volume: this.#isMuted && !this.#stopHearingMyself ? 0 : this.#microphone.volume }
      const others = Array.from(this.#voices, ([uid, voice]) => ({ uid, volume: voice.volume }))
      const speakers = [own, ...others].filter(({ volume }) => volume > 0)
      const loudest = Math.max(0, ...speakers.map(({ volume }) => volume))
      this.#emit('onAudioVolumeIndication', {}, speakers, speakers.length, loudest)
    }, this.#reportInterval)
  }

  #startTest(): void {
    this.#stopHearingMyself ??= this.#microphone.listenThrough(this.#speaker)
    this.#wake()
    this.#report()
  }
  #stopTest(): void {
    this.#stopHearingMyself?.()
    this.#stopHearingMyself = undefined
    this.#rest()
  }

  async #tellStats(room: Room): Promise<void> {
    const peers = await room.stats()
    if (room !== this.#room) return
    const sentBytes = peers.reduce((sum, peer) => sum + peer.sentBytes, 0)
    const worst = (figure: 'delay' | 'lostPercent') => Math.max(0, ...peers.map((peer) => peer[figure]))
    this.#emit(
      'onRtcStats',
      {},
      {
        lastmileDelay: Math.round(worst('delay')),
        rxPacketLossRate: Math.round(worst('lostPercent')),
        txAudioKBitRate: Math.max(0, Math.round(((sentBytes - this.#sentBytes) * 8) / STATS_INTERVAL)),
      },
    )
    this.#sentBytes = sentBytes
    const ownQuality = qualityOf(worst('delay'), worst('lostPercent'))
    this.#emit('onNetworkQuality', {}, 0, ownQuality, ownQuality)
    for (const { uid, delay, lostPercent } of peers) {
      const quality = qualityOf(delay, lostPercent)
      this.#emit('onNetworkQuality', {}, uid, quality, quality)
    }
  }

  /** Of all parameters the browser knows only the three classic switches of the microphone. */
  setParameters(parameters: string): number {
    const given = JSON.parse(parameters) as Record<string, boolean>
    const known = Object.entries(SWITCHES).filter(([name]) => name in given)
    if (known.length === 0) return OK
    const switches = Object.fromEntries(known.map(([name, own]) => [own, given[name]]))
    this.#microphone.setSwitches(switches).catch((error) => console.warn('a microphone switch failed', error))
    return OK
  }

  // There is no video, one kind of channel and one profile.
  disableVideo = () => OK
  setChannelProfile = () => OK
  setClientRole = () => OK
  setAudioProfile = () => OK
  loadExtensionProvider = () => NOT_SUPPORTED
}
