import { ref } from 'vue'
import { useBus } from '@/core/bus'

const NARROW = 1200
const WIDE = 1400

type Bucket = 'narrow' | 'between' | 'wide'

const bucketOf = (width: number): Bucket => {
  if (width < NARROW) return 'narrow'
  return width > WIDE ? 'wide' : 'between'
}

/** Where the window's width stood last; it outlives the views. */
let bucket: Bucket = 'between'

/** The member list folds when the window gets narrow and unfolds when it gets wide; in between the user decides. */
export function useMemberList() {
  const isShown = ref(true)
  bucket = bucketOf(window.innerWidth)
  useBus('PAGE_RESIZE', () => {
    const now = bucketOf(window.innerWidth)
    if (now !== bucket && now !== 'between') isShown.value = now === 'wide'
    bucket = now
  })
  return isShown
}
