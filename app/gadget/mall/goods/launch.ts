import { ref, watch } from 'vue'
import { LAUNCH_TYPE } from '../../runtime/mall-constants'
import { whileShown } from '../../runtime/view'
import type { Goods } from '../api'

/** How long after its launch the service sells goods for certain. */
const MARGIN = 100
const LONGEST_TIMEOUT = 2 ** 31 - 1

/** Whether goods wait for their launch. It changes by itself at that time; while the view is hidden no timer runs. */
export function useLaunch(goods: () => Goods | undefined) {
  const isPending = ref(false)
  let timer: ReturnType<typeof setTimeout> | undefined

  function look() {
    clearTimeout(timer)
    const { launchType, launchTimeTs } = goods() ?? {}
    const left = Number(launchTimeTs ?? 0) - Date.now()
    isPending.value = launchType === LAUNCH_TYPE.TIMEOUT && left > 0
    if (isPending.value && isShown()) timer = setTimeout(look, Math.min(left + MARGIN, LONGEST_TIMEOUT))
  }
  const isShown = whileShown(look, () => clearTimeout(timer))
  watch(goods, look, { immediate: true })
  return isPending
}
