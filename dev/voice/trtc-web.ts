/*
 * Puts a `TRTC` object on the window whose clients and streams all work on one shared `PageSound`,
 * made at first use. After `join`, each voice that is heard becomes a `RemoteStream` and is
 * announced with `stream-added`; `subscribe` merely confirms it, and `play` makes it audible. The
 * streams hold no audio themselves: they pass loudness, mute and device choices on to the page's
 * sound.
 */
import type {
  TrtcEventValues,
  TrtcLocalStream,
  TrtcStream,
  TrtcWebClient,
  TrtcWebSdk,
} from '../../app/voice/web/sdks'
import { devices, Listeners, PageSound } from './page-sound'

/** The web SDK of TRTC. */
let sound: PageSound | undefined
/** A page that uses the other SDK needs no second speaker. */
const pageSound = () => (sound ??= new PageSound())

class RemoteStream implements TrtcStream {
  readonly #uid: number
  #volume = 1
  #isPlaying = false

  constructor(uid: number) {
    this.#uid = uid
  }
  getId = () => `voice ${this.#uid}`
  getUserId = () => String(this.#uid)
  #apply(): void {
    // The volume runs from 0 to 1 here and in percent there: 0.5 becomes 50 while playing and 0
    // when stopped. A volume set before `play` is kept and takes effect with it.
    pageSound().play(this.#uid, this.#isPlaying ? 100 * this.#volume : 0)
  }
  async play(): Promise<void> {
    this.#isPlaying = true
    this.#apply()
  }
  stop(): void {
    this.#isPlaying = false
    this.#apply()
  }
  setAudioVolume(volume: number): void {
    this.#volume = volume
    this.#apply()
  }
}

class LocalStream implements TrtcLocalStream {
  readonly #userId: string
  #stopHearing = () => {}

  constructor(userId: string) {
    this.#userId = userId
    // Each new stream puts the shared microphone back to full loudness. The arrow function is a
    // field, so it exists before this body runs.
    this.setAudioCaptureVolume(100)
  }
  getId = () => 'microphone'
  getUserId = () => this.#userId
  initialize = () => pageSound().openMicrophone()
  /** The user hears the own microphone only when asked for. */
  async play(_elementId: string, { muted = true } = {}): Promise<void> {
    const { microphone, speaker } = pageSound()
    // Without options `muted` is true, and the call changes nothing.
    if (muted) return
    speaker.isOn = true
    this.#stopHearing = microphone.listenThrough(speaker)
  }
  stop(): void {
    this.#stopHearing()
    // Back to doing nothing, since disconnecting the same nodes a second time would throw. This
    // lets `close` call `stop` whether or not the stream was played.
    this.#stopHearing = () => {}
  }
  close(): void {
    this.stop()
    pageSound().send(false)
    pageSound().microphone.close()
  }
  /**
   * `publish` reads this, so a stream that was muted beforehand is published muted.
   */
  isMuted = false
  muteAudio = () => this.#mute(true)
  unmuteAudio = () => this.#mute(false)
  #mute(muted: boolean): boolean {
    this.isMuted = muted
    pageSound().send(!muted)
    return true
  }
  setAudioVolume(): void {}
  setAudioCaptureVolume = (volume: number) => void (pageSound().microphone.loudness = volume)
  switchDevice = (_kind: 'audio', deviceId: string) => pageSound().microphone.use(deviceId)
  /**
   * From 0 to 255 there, from 0 to 1 here: 51 becomes 0.2.
   */
  getAudioLevel = () => pageSound().microphone.volume / 255
}

type Events = { [K in keyof TrtcEventValues]: [TrtcEventValues[K]] }

class Client implements TrtcWebClient {
  readonly #events = new Listeners<Events>()
  readonly #user: Record<'appId' | 'token' | 'uid', string>
  readonly #streams = new Map<number, RemoteStream>()
  #reports?: ReturnType<typeof setInterval>

  constructor({ sdkAppId, userId, userSig }: Parameters<TrtcWebSdk['createClient']>[0]) {
    this.#user = { appId: String(sdkAppId), token: userSig, uid: userId }
  }
  on: TrtcWebClient['on'] = (event, listener) => this.#events.on(event, listener as never)
  off = () => this.#events.clear()
  destroy = () => void this.leave()

  async join({ roomId }: { roomId: string }): Promise<void> {
    const isIn = await pageSound().join(
      { ...this.#user, channelName: roomId },
      {
        heard: (uid) => {
          const stream = new RemoteStream(uid)
          this.#streams.set(uid, stream)
          this.#events.emit('stream-added', { stream })
        },
        muted: (uid, muted) =>
          this.#events.emit(muted ? 'mute-audio' : 'unmute-audio', { userId: String(uid) }),
        left: (uid) => {
          const stream = this.#streams.get(uid)
          this.#streams.delete(uid)
          // Somebody without a known stream still causes `peer-leave`, but no `stream-removed`.
          // Where both go out, the stream comes first.
          if (stream) this.#events.emit('stream-removed', { stream })
          this.#events.emit('peer-leave', { userId: String(uid) })
        },
      },
    )
    // A refusal arrives as `false`; the caller of `join` sees it as a rejected promise.
    if (!isIn) throw new Error('the voice service refuses')
  }
  async leave(): Promise<void> {
    // Reports stop before the streams are forgotten. No `stream-removed` is sent for them.
    clearInterval(this.#reports)
    this.#streams.clear()
    pageSound().leave()
  }
  /**
   * Nothing is negotiated here; the event alone tells the page that it may play the stream.
   */
  subscribe = async (stream: TrtcStream) => this.#events.emit('stream-subscribed', { stream })
  publish = async (stream: TrtcLocalStream) => pageSound().send(!(stream as LocalStream).isMuted)

  enableAudioVolumeEvaluation(interval: number): void {
    // A second call replaces the timer, so reports don't come twice.
    clearInterval(this.#reports)
    this.#reports = setInterval(() => {
      const levels = pageSound().levels(Number(this.#user.uid))
      const result = levels.map(({ uid, volume }) => ({ userId: String(uid), audioVolume: volume }))
      this.#events.emit('audio-volume', { result })
      this.#events.emit('network-quality', { uplinkNetworkQuality: 1 })
    }, interval)
  }
  async getTransportStats() {
    const peers = await pageSound().stats()
    // The slowest peer counts: delays of 40.4 and 82.6 give 83. The 0 keeps an empty room from
    // giving -Infinity.
    return { rtt: Math.round(Math.max(0, ...peers.map(({ delay }) => delay))) }
  }
  async getRemoteAudioStats() {
    const peers = await pageSound().stats()
    // These are no real counts: a loss of 5 percent is shown as 5 packets beside 100 received.
    const packets = ({ lostPercent }: { lostPercent: number }) => ({
      packetsLost: lostPercent,
      packetsReceived: 100,
    })
    return Object.fromEntries(peers.map((peer) => [peer.uid, packets(peer)]))
  }
}

window.TRTC = {
  createClient: (options) => new Client(options),
  createStream: ({ userId }) => new LocalStream(userId),
  getMicrophones: () => devices('audioinput'),
  getSpeakers: () => devices('audiooutput'),
}
