import { completionStatus, startCompletion } from '@codemirror/autocomplete'
import { indentMore } from '@codemirror/commands'
import { getStyleTags, tags } from '@lezer/highlight'
import { indentUnit, syntaxTree } from '@codemirror/language'
import { EditorView, keymap, type Command } from '@codemirror/view'

/** Key codes, from the first to the last, that write nothing after which a list of completions would help. */
const SILENT_KEYS = [
  [8, 9],
  [13, 13],
  [16, 20],
  [27, 27],
  [33, 40],
  [45, 46],
  [91, 93],
  [107, 107],
  [109, 123],
  [144, 145],
  [186, 192],
  [220, 220],
  [222, 222],
] as const
const isSilent = (code: number) => SILENT_KEYS.some(([first, last]) => first <= code && code <= last)

const indent: Command = (view) => {
  const { state } = view
  if (state.selection.ranges.some(({ empty }) => !empty)) return indentMore(view)
  view.dispatch(state.replaceSelection(state.facet(indentUnit)), { scrollIntoView: true, userEvent: 'input' })
  return true
}

/** Whether what stands right before the caret begins or names a tag, or is a single space. */
function wantsCompletions({ state }: EditorView): boolean {
  const { head, empty } = state.selection.main
  if (!empty) return false
  const node = syntaxTree(state).resolveInner(head, -1)
  if (getStyleTags(node)?.tags.includes(tags.tagName)) return true
  const start = Math.max(node.childBefore(head)?.to ?? node.from, state.doc.lineAt(head).from)
  return [' ', '<', '/', '</'].includes(state.sliceDoc(start, head))
}

/** Tab indents, and typing in a tag opens the list of completions. */
export const keys = [
  keymap.of([{ key: 'Tab', run: indent }]),
  EditorView.domEventHandlers({
    keyup(event, view) {
      if (event.isComposing || isSilent(event.keyCode)) return
      if (completionStatus(view.state) === null && wantsCompletions(view)) startCompletion(view)
    },
  }),
]
