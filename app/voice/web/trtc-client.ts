import { settings } from '@/core/constants'
import type { AudioDevice } from '@/core/types'
import type { NetworkQuality } from '../constants'
import type { MicConfig, RtcStatsReport, VolumeReport } from '../rtc-client'
import { networkQuality } from '../sdk'
import type { TrtcLocalStream, TrtcStream, TrtcWebClient } from './sdks'
import { assetsPath, logFailure, WebRtcClient, withoutDefault } from './web-client'

/** The element in which the SDK plays voices. */
const PLACE = 'app'
const VOLUME_INTERVAL = 500
/** What the SDK sends, which it doesn't tell. */
const BIT_RATE = 48
const BUSY_DEVICE = 'NotReadableError'

/** Carries channels over TRTC's web SDK. */
export class TrtcWebRtcClient extends WebRtcClient {
  readonly #userId: string
  readonly #client: TrtcWebClient
  readonly #denoiser: Promise<{ process(stream: TrtcLocalStream): Promise<void> }>
  readonly #remote = new Map<string, TrtcStream>()
  #local?: TrtcLocalStream
  #isMaking = false
  #isSpeaking = false
  #microphoneId = ''

  constructor(uid: number, userSig: string) {
    super()
    const { trtcSdkAppId: sdkAppId } = settings
    const userId = String(uid)
    this.#userId = userId
    this.#client = window.TRTC.createClient({ mode: 'rtc', sdkAppId, userId, userSig, useStringRoomId: true })
    this.#client.on('stream-added', ({ stream }) => {
      this.#remote.set(stream.getId(), stream)
      this.#client.subscribe(stream).catch(logFailure('subscribing to a voice'))
    })
    this.#client.on('stream-subscribed', ({ stream }) => {
      this.#play(stream)
      this.applyVolumes(Number(stream.getUserId()))
    })
    this.#client.on('stream-removed', ({ stream }) => {
      this.#remote.delete(stream.getId())
      stream.stop()
    })
    const denoiser = new window.RTCAIDenoiser({ assetsPath: assetsPath('trtc/assets') })
    this.#denoiser = denoiser.createProcessor({ sdkAppId, userId, userSig })
    this.#denoiser.catch(logFailure('the noise suppression'))
  }

  #play(stream: TrtcStream): void {
    stream.play(PLACE).catch(logFailure('playing a voice'))
  }

  override async release(): Promise<void> {
    await super.release()
    this.#client.off('*')
    this.#closeLocal()
    this.#client.destroy()
  }

  override async joinChannel(_token: string, channelName: string): Promise<boolean> {
    await this.#client.join({ roomId: channelName, role: 'anchor' })
    this.isInRoom = true
    return true
  }
  override leaveChannel(): void {
    this.isInRoom = false
    this.#client.leave().catch(logFailure('leaving'))
    this.#closeLocal()
  }
  #closeLocal(): void {
    this.#local?.stop()
    this.#local?.close()
    this.#local = undefined
  }
  override enableAudioVolumeIndication(): void {
    this.#client.enableAudioVolumeEvaluation(VOLUME_INTERVAL)
  }

  override setMicVolume(volume: number): void {
    this.#local?.setAudioCaptureVolume(volume)
  }
  protected override applyVolumes(uid?: number): void {
    for (const stream of this.#remote.values()) {
      const userId = Number(stream.getUserId())
      if (!uid || userId === uid) stream.setAudioVolume(Math.min(1, this.volumeOf(userId) / 10_000))
    }
  }

  override getMicDevices = async (): Promise<AudioDevice[]> =>
    withoutDefault(await window.TRTC.getMicrophones())
  override getPlaybackDevices = async (): Promise<AudioDevice[]> =>
    withoutDefault(await window.TRTC.getSpeakers())
  override setMicDevice({ deviceId }: AudioDevice): void {
    this.#microphoneId = deviceId
    this.#local?.switchDevice('audio', deviceId).catch(logFailure('changing the microphone'))
  }

  /** The microphone may be closed again while it still opens. */
  override async switchLocalAudioStream(on: boolean, config: MicConfig): Promise<void> {
    this.#isSpeaking = on
    if (on && this.isInRoom && !this.#local && !this.#isMaking) {
      this.#isMaking = true
      await this.#makeLocal(config).catch((error: unknown) => {
        if (!(error instanceof Error) || error.name !== BUSY_DEVICE)
          logFailure('opening the microphone')(error)
      })
      this.#isMaking = false
    }
    if (this.#isSpeaking) this.#local?.unmuteAudio()
    else this.#local?.muteAudio()
  }

  async #makeLocal(config: MicConfig): Promise<void> {
    const stream = window.TRTC.createStream({ userId: this.#userId, audio: true, video: false })
    try {
      await stream.initialize()
      if (config.deepLearningDenoise) {
        await this.#denoiser
          .then((denoiser) => denoiser.process(stream))
          .catch(logFailure('the noise suppression'))
      }
      if (!this.#isSpeaking) stream.muteAudio()
      await this.#client.publish(stream)
    } catch (error) {
      stream.close()
      throw error
    }
    if (!this.isInRoom) return stream.close()
    this.#play(stream)
    this.#local = stream
    const microphones = await this.getMicDevices()
    const chosen = microphones.find(({ deviceId }) => deviceId === this.#microphoneId) ?? microphones[0]
    if (chosen) await stream.switchDevice('audio', chosen.deviceId)
  }

  override switchPlayback(on: boolean): void {
    for (const stream of this.#remote.values()) {
      if (on) this.#play(stream)
      else stream.stop()
    }
  }

  protected override async openTest() {
    const stream = window.TRTC.createStream({ userId: this.#userId, audio: true, video: false })
    await stream.initialize()
    await stream.play(PLACE, { muted: false })
    return { level: () => stream.getAudioLevel(), close: () => stream.close() }
  }

  protected override async readStats(): Promise<RtcStatsReport> {
    const [{ rtt }, voices] = await Promise.all([
      this.#client.getTransportStats(),
      this.#client.getRemoteAudioStats(),
    ])
    const sum = (figure: 'packetsLost' | 'packetsReceived') =>
      Object.values(voices).reduce((total, voice) => total + voice[figure], 0)
    const [lost, received] = [sum('packetsLost'), sum('packetsReceived')]
    const rxPacketLossRate = lost > 0 && received > 0 ? Number(((lost / received) * 100).toFixed(2)) : 0
    return { lastmileDelay: rtt, rxPacketLossRate, txAudioKBitRate: BIT_RATE }
  }

  override onStreamAdd(callback: (uid: number) => void): void {
    this.#client.on('stream-added', ({ stream }) => callback(Number(stream.getUserId())))
  }
  override onUserLeave(callback: (uid: number) => void): void {
    this.#client.on('peer-leave', ({ userId }) => callback(Number(userId)))
  }
  override onUserMuteAudio(callback: (uid: number, muted: boolean) => void): void {
    this.#client.on('mute-audio', ({ userId }) => callback(Number(userId), true))
    this.#client.on('unmute-audio', ({ userId }) => callback(Number(userId), false))
  }
  override onNetworkQuality(callback: (uid: number, quality: NetworkQuality) => void): void {
    this.#client.on('network-quality', ({ uplinkNetworkQuality }) =>
      callback(0, networkQuality(uplinkNetworkQuality)),
    )
  }
  override onGroupAudioVolumeIndication(callback: (reports: VolumeReport[]) => void): void {
    this.#client.on('audio-volume', ({ result }) => {
      const reports = result.map(({ userId, audioVolume }) => ({ uid: Number(userId), volume: audioVolume }))
      callback(this.smoothed(reports))
    })
  }
}
