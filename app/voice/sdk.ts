import type { VoiceSdkDevice } from '@contract/voice-sdk'
import type { AudioDevice } from '@/core/types'
import { NETWORK_QUALITY, type NetworkQuality } from './constants'
import type { VolumeReport } from './rtc-client'

/** Up to this volume a user is silent. */
const SILENCE = 2

type Listen<Events extends Record<keyof Events, unknown[]>> = <K extends keyof Events>(
  event: K,
  listener: (...values: Events[K]) => void,
) => () => void

/** Listens to an SDK's events; `release` lets go of everything that is still listened to. */
export function listeners<Events extends Record<keyof Events, unknown[]>>(listen: Listen<Events>) {
  const unlistens = new Set<() => void>()
  const listenOn: Listen<Events> = (event, listener) => {
    const unlisten = listen(event, listener)
    unlistens.add(unlisten)
    return () => {
      if (unlistens.delete(unlisten)) unlisten()
    }
  }
  return {
    listen: listenOn,
    release() {
      for (const unlisten of unlistens) unlisten()
      unlistens.clear()
    },
  }
}

export const audioDevice = ({ deviceId, deviceName }: VoiceSdkDevice): AudioDevice => ({
  deviceId,
  label: deviceName,
  isDefault: deviceName.indexOf('default') > 0,
})

/** SDKs count from good to bad. */
export function networkQuality(figure: number, { poor, bad } = { poor: 3, bad: 4 }): NetworkQuality {
  if (figure >= bad) return NETWORK_QUALITY.bad
  return figure === poor ? NETWORK_QUALITY.normal : NETWORK_QUALITY.good
}

export const logFailure = (step: string) => (error: unknown) => console.warn(`voice: ${step} failed`, error)

/** Those who speak, each named once with the loudest of the volumes. */
export function speaking(reports: VolumeReport[], silence = SILENCE): VolumeReport[] {
  const volumes = new Map<number, number>()
  for (const { uid, volume } of reports) {
    if (volume > silence) volumes.set(uid, Math.max(volume, volumes.get(uid) ?? 0))
  }
  return Array.from(volumes, ([uid, volume]) => ({ uid, volume }))
}
