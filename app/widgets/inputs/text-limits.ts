import { computed, ref, watch, type Ref } from 'vue'
import { useTimers } from '@/core/page/lifetime'
import { markRefused } from '@/core/requests/refusal'

const WARNING_TIME = 3000
const DEFAULT_CAP = 1000

/** The text's length with every Chinese character counted twice. */
export const countUnits = (text: string) => text.length + (text.match(/[\u4e00-\u9fa5]/g)?.length ?? 0)

/** Lets a field blink for 3 s when its check fails, and marks it until it is edited. */
export function useWarning(box: Readonly<Ref<HTMLElement | null>>, text: () => string) {
  const isWarning = ref(false)
  const isRefused = ref(false)
  watch(text, () => (isRefused.value = false))
  const { after } = useTimers()
  function warn() {
    box.value?.scrollIntoView({ block: 'nearest', behavior: 'smooth' })
    markRefused(box.value)
    isRefused.value = true
    if (isWarning.value) return
    isWarning.value = true
    after(WARNING_TIME, () => (isWarning.value = false))
  }
  return { isWarning, isRefused, warn }
}

interface LimitedText {
  value: string
  /** In Chinese characters; 0 stands for no limit. */
  maxCount: number
  errTitle: string
}

/**
 * Counter, limits and check of a text that is measured in Chinese characters, any other character being half of one.
 */
export function useTextLimits(
  text: Readonly<LimitedText>,
  measure: (text: string) => number,
  box: Readonly<Ref<HTMLElement | null>>,
) {
  const { isWarning, isRefused, warn } = useWarning(box, () => text.value)
  const length = computed(() => measure(text.value) / 2)
  const isOver = computed(() => text.maxCount > 0 && length.value > text.maxCount)
  const cap = computed(() => text.maxCount * 2 || DEFAULT_CAP)

  function message(): string | false {
    if (isOver.value) return `最多${text.maxCount}个汉字，${text.maxCount * 2}个字符`
    return text.value.trim() ? false : `${text.errTitle}不能为空，请认真填写`
  }

  /** Gives what is wrong with the text, and shows where, or false. */
  function validate(): string | false {
    const found = message()
    if (found) warn()
    return found
  }
  return { length, isOver, cap, isWarning, isRefused, validate }
}
