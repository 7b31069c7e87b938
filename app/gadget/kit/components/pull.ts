import { ref, type Ref } from 'vue'

/** How far the finger or the wheel goes before a release refreshes the list. */
export const PULL_LIMIT = 56
const FURTHEST = 96
const RESISTANCE = 0.5
const WHEEL_REST = 160

/**
 * Pulling a list down at its top, by finger or by wheel. Only what begins at the top counts: who scrolls there quickly
 * wants no refresh.
 */
export function usePull(box: Readonly<Ref<HTMLElement | null>>, isOff: () => boolean, refresh: () => void) {
  const distance = ref(0)
  let start: number | undefined
  let wheelTimer: ReturnType<typeof setTimeout> | undefined
  let lastScroll = -Infinity

  const isAtTop = () => !isOff() && (box.value?.scrollTop ?? 1) <= 0
  const pull = (length: number) => (distance.value = Math.min(Math.max(0, length), FURTHEST))

  function release() {
    start = undefined
    const isFarEnough = distance.value >= PULL_LIMIT
    distance.value = 0
    if (isFarEnough) refresh()
  }

  return {
    distance,
    listeners: {
      touchstart: ({ touches }: TouchEvent) => void (start = isAtTop() ? touches[0]!.clientY : undefined),
      touchmove(event: TouchEvent) {
        if (start === undefined) return
        pull((event.touches[0]!.clientY - start) * RESISTANCE)
        if (distance.value > 0 && event.cancelable) event.preventDefault()
      },
      touchend: release,
      touchcancel: release,
      wheel({ deltaY }: WheelEvent) {
        const isFresh = performance.now() - lastScroll > WHEEL_REST
        if (!isAtTop() || deltaY >= 0 || (!isFresh && distance.value === 0)) return
        pull(distance.value - deltaY * RESISTANCE * 0.5)
        clearTimeout(wheelTimer)
        wheelTimer = setTimeout(release, WHEEL_REST)
      },
      scroll: () => void (lastScroll = performance.now()),
    },
  }
}
