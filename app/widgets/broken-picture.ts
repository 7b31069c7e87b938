import { ref, watch } from 'vue'
import { useBus } from '@/core/bus'
import { useListener } from '@/core/page/lifetime'

/** Whether a picture did not load. Another address is tried at once, the same one when a lost connection is back. */
export function useBrokenPicture(address: () => unknown) {
  const isBroken = ref(false)
  const retry = () => (isBroken.value = false)
  watch(address, retry)
  useBus('MQTT_RECONNECTED_AFTER_LOSS', retry)
  useListener('online', retry)
  return isBroken
}
