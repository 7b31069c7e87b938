import { computed, nextTick, ref, watch, type Ref, type WatchSource } from 'vue'
import { placeBeside, placeLoaded, type Rect } from './card-position'

/** The room that stays free below the card. */
const EDGE = 8

/** Where the card lies beside its anchor, as a style. It is placed anew when what it shows has changed. */
export function useCardPosition(anchor: Rect, card: Readonly<Ref<HTMLElement | null>>, shown: WatchSource[]) {
  const corner = ref(placeBeside(anchor, { width: innerWidth, height: innerHeight }))
  watch(
    shown,
    async () => {
      await nextTick()
      if (card.value) corner.value = placeLoaded(corner.value, card.value.offsetHeight, innerHeight - EDGE)
    },
    { flush: 'post' },
  )
  return computed(() => {
    const { left, top, pos, posX } = corner.value
    return {
      ...(posX === 'right' ? { left: `${left}px` } : { right: `${innerWidth - left}px` }),
      ...(pos === 'bottom' ? { top: `${top}px` } : { bottom: `${innerHeight - top}px` }),
    }
  })
}
