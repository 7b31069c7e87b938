import { computed, onBeforeUnmount, ref, watch, type Ref } from 'vue'

/** A post leaves room for so many comments with their replies. */
const FIRST = 2
/** The next ones are drawn when the reader is so near their place, in pixels. */
const AHEAD = 1200

/**
 * The part of a long list that has been near the view, so that it opens like a short one. `end` stands behind the last
 * element drawn, and `wanted` is one that is drawn at once. Another page of the list is drawn as far as the last one was,
 * so that the reader's place in the post stays.
 */
export function useDrawn<T>(
  list: Readonly<Ref<T[]>>,
  end: Readonly<Ref<HTMLElement | null>>,
  wanted: (element: T) => boolean = () => false,
) {
  const count = ref(FIRST)
  const least = computed(() => list.value.findIndex(wanted) + 1)
  const drawn = computed(() => list.value.slice(0, Math.max(count.value, least.value)))
  const isWhole = computed(() => drawn.value.length === list.value.length)

  const observer = new IntersectionObserver(
    (entries) => {
      if (entries.some(({ isIntersecting }) => isIntersecting)) count.value = drawn.value.length * 2
    },
    { scrollMargin: `${AHEAD}px` },
  )
  // An end that stays near is told of only when it is watched anew.
  watch(
    [end, drawn],
    () => {
      observer.disconnect()
      if (end.value) observer.observe(end.value)
    },
    { flush: 'post' },
  )
  onBeforeUnmount(() => observer.disconnect())

  return { drawn, isWhole }
}
