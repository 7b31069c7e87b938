import { computed, ref, watch } from 'vue'

/** The beginning of a text: at most so many lines and characters, none of them cut in two. */
export function headOf(text: string, lines: number, length: number): string {
  let end = Math.min(text.length, length)
  let count = 0
  for (const { index } of text.matchAll(/\r\n?|\n/g)) {
    if (index >= end) break
    if (++count === lines) end = index
  }
  return end === text.length ? text : text.slice(0, end).replace(/[\uD800-\uDBFF]$/, '')
}

const LINES = 100
const LENGTH = 10_000
const STEP = 10

/** Cuts a text longer than people write, where no button shows more: a megabyte would hold the whole window up. */
export const shownText = (text?: string): string => headOf(text ?? '', Infinity, LENGTH)

/** Shows the beginning of a long text, and more when asked: countless lines would hold the whole window up. */
export function useLongText(text: () => string) {
  const parts = ref(1)
  watch(text, () => (parts.value = 1))
  const head = computed(() => headOf(text(), LINES * parts.value, LENGTH * parts.value))
  return {
    head,
    isCut: computed(() => head.value.length < text().length),
    showMore: () => void (parts.value *= STEP),
  }
}
