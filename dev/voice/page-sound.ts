import { Room, type RoomEvents } from './room'
import { Microphone, Speaker, Voice } from './sound'

const OWN_SCRIPT = document.currentScript as HTMLScriptElement

/** What a page sends and plays that talks by a web SDK. Unlike an engine it opens the microphone only to speak. */
export class PageSound {
  readonly #context = new AudioContext()
  readonly microphone = new Microphone(this.#context)
  readonly speaker = new Speaker(this.#context)
  readonly voices = new Map<number, Voice>()
  #room?: Room
  #giveUp = () => {}

  /** Resolves with whether the service lets the user in. Nobody is heard before somebody plays the voice. */
  join(fields: Record<string, string>, events: Omit<RoomEvents, 'entered'>): Promise<boolean> {
    const address = new URL('/voice', OWN_SCRIPT.src.replace(/^http/, 'ws'))
    address.search = String(new URLSearchParams(fields))
    this.speaker.isOn = true
    return new Promise((entered) => {
      this.#giveUp = () => entered(false)
      this.#room = new Room(String(address), this.microphone.track, {
        entered,
        muted: events.muted,
        heard: (uid, stream) => {
          this.voices.get(uid)?.end()
          this.voices.set(uid, new Voice(this.#context, this.speaker, stream, 0))
          events.heard(uid, stream)
        },
        left: (uid) => {
          this.voices.get(uid)?.end()
          this.voices.delete(uid)
          events.left(uid)
        },
      })
      this.send(false)
    })
  }
  leave(): void {
    this.#giveUp()
    this.#room?.leave()
    this.#room = undefined
    for (const voice of this.voices.values()) voice.end()
    this.voices.clear()
    this.speaker.isOn = false
  }

  /** Fails when the browser refuses. */
  async openMicrophone(): Promise<void> {
    this.#resume()
    await this.microphone.open().catch((error: unknown) => {
      this.microphone.close()
      throw error
    })
  }
  send(on: boolean): void {
    this.#room?.mute(!on)
  }
  /** Sets how loud a voice is, or silences it. */
  play(uid: number, percent: number): void {
    this.#resume()
    const voice = this.voices.get(uid)
    if (voice) voice.loudness = percent
  }
  /** Before the first press in the page a browser lets nothing sound. */
  #resume(): void {
    this.#context.resume().catch(() => {})
  }

  /** How loud everybody is, from 0 to 100. */
  levels(ownUid: number): { uid: number; volume: number }[] {
    const others = Array.from(this.voices, ([uid, { volume }]) => ({ uid, volume }))
    const own = { uid: ownUid, volume: this.microphone.track.enabled ? this.microphone.volume : 0 }
    return [own, ...others].map(({ uid, volume }) => ({ uid, volume: Math.round(volume / 2.55) }))
  }
  stats = async () => (await this.#room?.stats()) ?? []
}

export async function devices(kind: MediaDeviceKind): Promise<MediaDeviceInfo[]> {
  return (await navigator.mediaDevices.enumerateDevices()).filter((device) => device.kind === kind)
}

/** Tells of devices that come and go. */
export function followDevices(tell: (device: MediaDeviceInfo, isThere: boolean) => void): void {
  const list = () => navigator.mediaDevices.enumerateDevices()
  let known = list()
  navigator.mediaDevices.addEventListener('devicechange', async () => {
    const before = await known
    const now = await (known = list())
    const missingIn = (others: MediaDeviceInfo[]) => (device: MediaDeviceInfo) =>
      !others.some(({ deviceId, kind }) => deviceId === device.deviceId && kind === device.kind)
    for (const device of now.filter(missingIn(before))) tell(device, true)
    for (const device of before.filter(missingIn(now))) tell(device, false)
  })
}

/** Listeners by event, as both SDKs have them. */
export class Listeners<Events extends Record<keyof Events, unknown[]>> {
  readonly #all = new Map<keyof Events, ((...values: unknown[]) => unknown)[]>()

  on<K extends keyof Events>(event: K, listener: (...values: Events[K]) => unknown): void {
    this.#all.set(event, [...(this.#all.get(event) ?? []), listener as (...values: unknown[]) => unknown])
  }
  emit<K extends keyof Events>(event: K, ...values: Events[K]): void {
    for (const listener of this.#all.get(event) ?? []) listener(...values)
  }
  clear = () => this.#all.clear()
}
