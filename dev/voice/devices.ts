import type { VoiceDeviceCalls, VoiceSdkDevice } from '../../contract/voice-sdk'
import type { Microphone, Speaker } from './sound'

const KNOWN_DEVICES = 'dev_voice_devices'
const TYPES = { audiooutput: 0, audioinput: 1 } as const
type Kind = keyof typeof TYPES
const ADDED = 0
const REMOVED = 8
const OK = 0

type Known = Record<Kind, VoiceSdkDevice[]>

/** Stands for the system's devices until the browser has listed them for the first time. */
const SYSTEM_DEVICE: VoiceSdkDevice = { deviceId: 'default', deviceName: 'Default' }

/**
 * The machine's audio devices. The browser lists them later and the SDK's callers want them at once, so the list of
 * the last start serves until then.
 */
export class DeviceManager implements VoiceDeviceCalls {
  #known: Known = { audiooutput: [SYSTEM_DEVICE], audioinput: [SYSTEM_DEVICE] }
  readonly #microphone: Microphone
  readonly #speaker: Speaker
  readonly #changed: (deviceId: string, type: number, state: number) => void
  readonly #test: { start(): void; stop(): void }

  constructor(
    microphone: Microphone,
    speaker: Speaker,
    changed: (deviceId: string, type: number, state: number) => void,
    test: { start(): void; stop(): void },
  ) {
    this.#microphone = microphone
    this.#speaker = speaker
    this.#changed = changed
    this.#test = test
    const saved = localStorage.getItem(KNOWN_DEVICES)
    if (saved) this.#known = JSON.parse(saved) as Known
    navigator.mediaDevices.addEventListener('devicechange', this.#refresh)
    void this.#refresh()
  }

  #refresh = async (): Promise<void> => {
    const found = await navigator.mediaDevices.enumerateDevices()
    const before = this.#known
    const list = (wanted: Kind) =>
      found
        .filter(
          ({ kind, deviceId }) => kind === wanted && !['', 'default', 'communications'].includes(deviceId),
        )
        .map(({ deviceId, label }) => ({ deviceId, deviceName: label }))
    this.#known = { audiooutput: list('audiooutput'), audioinput: list('audioinput') }
    localStorage.setItem(KNOWN_DEVICES, JSON.stringify(this.#known))

    for (const kind of ['audiooutput', 'audioinput'] as const) {
      const missingIn = (devices: VoiceSdkDevice[]) => (device: VoiceSdkDevice) =>
        !devices.some(({ deviceId }) => deviceId === device.deviceId)
      const added = this.#known[kind].filter(missingIn(before[kind]))
      const removed = before[kind].filter(missingIn(this.#known[kind]))
      for (const { deviceId } of added) this.#changed(deviceId, TYPES[kind], ADDED)
      for (const { deviceId } of removed) this.#changed(deviceId, TYPES[kind], REMOVED)
    }
  }

  release(): void {
    navigator.mediaDevices.removeEventListener('devicechange', this.#refresh)
  }

  enumerateRecordingDevices = () => this.#known.audioinput
  enumeratePlaybackDevices = () => this.#known.audiooutput
  getRecordingDevice = () => this.#microphone.deviceId
  getPlaybackDevice = () => this.#speaker.deviceId

  setRecordingDevice(deviceId: string): number {
    this.#microphone.use(deviceId).catch((error) => console.warn('the microphone does not open', error))
    return OK
  }
  setPlaybackDevice(deviceId: string): number {
    this.#speaker.use(deviceId).catch((error) => console.warn('the playback device does not open', error))
    return OK
  }
  /** The browser uses the system's devices unless it is given another. */
  followSystemRecordingDevice = () => OK
  followSystemPlaybackDevice = () => OK

  startAudioDeviceLoopbackTest(): number {
    this.#test.start()
    return OK
  }
  stopAudioDeviceLoopbackTest(): number {
    this.#test.stop()
    return OK
  }
}
