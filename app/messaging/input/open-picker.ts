import { readonly, ref } from 'vue'
import { useListener } from '@/core/lifetime'
import type { EnterAnswer } from '../pickers'
import { queryAtCaret } from './caret'
import { useEscapeWhile } from './escape'

interface Picker {
  changeSelect: (step: number) => boolean | undefined
  handleEnter: () => EnterAnswer
}

export type PickerMark = '@' | '#'

/** Which of the two pickers is open, and what has been typed for it. */
export function useOpenPicker(editor: () => HTMLElement | null | undefined) {
  const mark = ref<PickerMark>()
  const query = ref('')
  const close = () => (mark.value = undefined)
  useEscapeWhile(() => Boolean(mark.value), close)

  /** Follows the caret; a space after the query, or no mark before the caret, ends it. */
  function follow() {
    if (!mark.value) return
    const element = editor()
    const typed = element && queryAtCaret(element, mark.value)
    if (typed) query.value = typed.query
    else close()
  }
  function onInput(event: Event) {
    const typed = (event as InputEvent).data?.at(-1)
    if (typed === '@' || typed === '#') mark.value = typed
    follow()
  }
  useListener('selectionchange', follow, { target: document })
  useListener(
    'click',
    (event) => {
      if (!(event.target as Element).closest?.('.picker')) close()
    },
    { target: document.body, capture: true },
  )

  /** Up and down move the picker's highlight. */
  function onKeydown(event: KeyboardEvent, picker: Picker | null | undefined) {
    const step = { ArrowUp: -1, ArrowDown: 1 }[event.key]
    if (mark.value && step && !event.isComposing && picker?.changeSelect(step)) event.preventDefault()
  }

  /** What was typed for the picker, to be replaced by what it gives. */
  function typedRange() {
    const element = editor()
    return element && mark.value ? queryAtCaret(element, mark.value)?.range : undefined
  }

  return { mark: readonly(mark), query: readonly(query), close, onInput, onKeydown, typedRange }
}
