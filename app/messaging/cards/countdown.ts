import { computed, onScopeDispose, ref } from 'vue'

const now = ref(Date.now())
let readers = 0
let timer: ReturnType<typeof setInterval> | undefined

/** The time, moved on every second. One clock serves all who look at it, and it stands still when nobody does. */
export function useClock(isSeen: () => boolean) {
  let isReading = false
  // Without readers the clock may have stood still for long.
  if (!readers) now.value = Date.now()
  function read(isWanted: boolean) {
    if (isWanted === isReading) return
    isReading = isWanted
    readers += isWanted ? 1 : -1
    if (readers > 0 && !timer) {
      now.value = Date.now()
      timer = setInterval(() => (now.value = Date.now()), 1000)
    } else if (readers === 0) {
      clearInterval(timer)
      timer = undefined
    }
  }
  onScopeDispose(() => read(false))
  return { now: computed(() => now.value), update: () => read(isSeen()) }
}

export interface TimeLeft {
  days: number
  hours: number
  minutes: number
  seconds: number
  /** So far away that the figures stand still. */
  isFar: boolean
}

const MAX_DAYS = 366
const MAX_HOURS = 100
const FAR = 99

/** The time that is left until `endTime`, in days or with all hours together. */
export function timeLeft(endTime: number, now: number, style: string): TimeLeft {
  const seconds = Math.max(0, Math.floor((endTime - now) / 1000))
  const hours = Math.floor(seconds / 3600)
  const days = Math.floor(hours / 24)
  const isFar = style === 'day' ? days > MAX_DAYS : hours > MAX_HOURS
  if (isFar) return { days: style === 'day' ? FAR : 0, hours: FAR, minutes: FAR, seconds: FAR, isFar }
  return {
    days: style === 'day' ? days : 0,
    hours: style === 'day' ? hours % 24 : hours,
    minutes: Math.floor(seconds / 60) % 60,
    seconds: seconds % 60,
    isFar,
  }
}
