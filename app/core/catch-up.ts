import { useBus } from './bus'
import { useTimers } from './lifetime'

const RETRY_MS = 5000

/**
 * Loads again what a component shows or counts, each time that the broker is back after a loss: it tells of nothing
 * that happened meanwhile. A load that fails is repeated until the service has answered.
 */
export function useCatchUp(load: () => Promise<unknown>): void {
  const { after } = useTimers()
  let stopWaiting = () => {}
  async function catchUp() {
    stopWaiting()
    try {
      await load()
    } catch {
      stopWaiting = after(RETRY_MS, catchUp)
    }
  }
  useBus('MQTT_RECONNECTED_AFTER_LOSS', catchUp)
}
