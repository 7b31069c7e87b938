import { watch } from 'vue'
import { settings } from '@/core/constants'
import type { AudioDevice } from '@/core/types'
import { isSilenced } from '../first-press'
import { createLevelSmoother, createTestLevel } from '../levels'
import { RtcClient, type RtcStatsReport, type VolumeReport } from '../rtc-client'
import { logFailure, speaking } from '../sdk'

const STATS_INTERVAL = 1000
const TEST_INTERVAL = 400
const LEVEL_STEPS = 5
/** Up to this volume a user is silent. */
const SILENCE = 1
const BUSY_DEVICE = 'NotReadableError'

/** Where the noise suppression finds its own files. */
export const assetsPath = (folder: string) => settings.phonePagesHost + folder

/** A browser's list begins with the default device, which stands in it a second time. */
export const withoutDefault = (devices: MediaDeviceInfo[]): AudioDevice[] =>
  devices.filter(({ deviceId }) => deviceId !== 'default')

/** Fails in older browsers, which don't tell of this permission. */
const askPermission = async () => navigator.permissions.query({ name: 'microphone' })

/** An open microphone that the user hears. */
interface TestSound {
  level: () => number
  close: () => void
}

/** What the clients of both web SDKs have in common: they ask for their figures, and set each voice's volume alone. */
export abstract class WebRtcClient extends RtcClient {
  override readonly loudest = 100
  /** Outside a room the microphone can't be sent. */
  protected isInRoom = false
  #stats?: ReturnType<typeof setInterval>
  #levels?: ReturnType<typeof setInterval>
  #test?: Promise<TestSound>
  #overall = 100
  #byUser: Record<number, number> = {}
  readonly #smoothers = new Map<number, (volume: number) => number>()

  readonly #stopWaiting = watch(isSilenced, () => this.switchPlayback(true))
  #permission?: PermissionStatus
  #tellRefusal = () => {}

  protected abstract readStats(): Promise<RtcStatsReport>
  protected abstract openTest(): Promise<TestSound>
  /** Applies the volumes to one user's voice, or to all. */
  protected abstract applyVolumes(uid?: number): void

  protected get isTesting(): boolean {
    return this.#test !== undefined
  }

  /** From 0 to 20,000: overall and own volume multiplied. */
  protected volumeOf(uid: number): number {
    return this.#overall * (this.#byUser[uid] ?? 100)
  }
  /** The volumes are kept for members who come later. */
  override setPlaybackVolume(overall: number, uid: number, byUser: Record<number, number>): void {
    this.#overall = overall
    this.#byUser = byUser
    this.applyVolumes(uid || undefined)
  }

  protected smoothed(reports: VolumeReport[]): VolumeReport[] {
    return speaking(reports, SILENCE).map(({ uid, volume }) => {
      const smooth = this.#smoothers.get(uid) ?? createLevelSmoother(LEVEL_STEPS, this.loudest)
      this.#smoothers.set(uid, smooth)
      return { uid, volume: smooth(volume) }
    })
  }

  override onMicrophoneRefused(callback: () => void): void {
    this.#tellRefusal = callback
    const follow = (permission: PermissionStatus) => {
      this.#permission = permission
      permission.onchange = () => {
        // A permission that is only forgotten takes the microphone away as well.
        if (permission.state === 'denied' || (permission.state === 'prompt' && this.isInRoom)) callback()
      }
    }
    askPermission().then(follow, () => {})
  }
  /** The user believes to be heard, unless told why not. */
  protected async explainSilence(error: unknown): Promise<void> {
    if (!(error instanceof Error) || error.name !== BUSY_DEVICE) logFailure('opening the microphone')(error)
    const state = await askPermission().then(
      (permission) => permission.state,
      () => 'prompt',
    )
    // An SDK may list no microphones when they are denied; if there really are none, the controller says so.
    const isRefused = state === 'denied' || (state !== 'granted' && (await this.getMicDevices()).length > 0)
    if (isRefused) this.#tellRefusal()
  }

  override switchMonitorRtcStats(on: boolean, onStats: (stats: RtcStatsReport) => void): void {
    clearInterval(this.#stats)
    if (!on) return
    const tell = () => void this.readStats().then(onStats, logFailure('reading the figures'))
    tell()
    this.#stats = setInterval(tell, STATS_INTERVAL)
  }

  override async switchMicTest(on: boolean, onLevel: (level: number) => void): Promise<void> {
    clearInterval(this.#levels)
    if (!on) {
      const test = this.#test
      this.#test = undefined
      return (await test?.catch(() => undefined))?.close()
    }
    const test = (this.#test ??= this.openTest())
    const sound = await test.catch((error: unknown) => this.explainSilence(error))
    if (!sound) throw new Error('no microphone opened')
    if (test !== this.#test) return
    const testLevel = createTestLevel(() => Math.floor(Math.random() * 31) / 10)
    this.#levels = setInterval(() => onLevel(testLevel(10 * sound.level())), TEST_INTERVAL)
  }

  override async release(): Promise<void> {
    clearInterval(this.#stats)
    this.#stopWaiting()
    if (this.#permission) this.#permission.onchange = null
    await this.switchMicTest(false, () => {})
  }
}
