import type { ShallowRef } from 'vue'
import { useListener } from '@/core/page/lifetime'
import { eventFocusSelectEnd } from '@/core/utils/input'
import { insertAtCaret, rangeWithin, selectRange } from '@/widgets/editor'

/** Gives what inserts markup where the caret was last in an editor, or in place of a range. */
export function useInsertion(editor: Readonly<ShallowRef<HTMLElement | null>>) {
  let lastRange: Range | undefined
  useListener(
    'selectionchange',
    () => void (lastRange = (editor.value && rangeWithin(editor.value)?.cloneRange()) ?? lastRange),
    { target: document },
  )
  return (markup: string, replaced?: Range) => {
    const element = editor.value!
    if (document.activeElement !== element) {
      const range = lastRange
      eventFocusSelectEnd(element)
      if (range && element.contains(range.commonAncestorContainer)) selectRange(range)
    }
    if (replaced) selectRange(replaced)
    insertAtCaret(element, markup)
  }
}
