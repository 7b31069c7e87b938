import { useListener } from '@/core/page/lifetime'
import { getOs } from '@/core/utils/environment'
import { rangeWithin, revealCaret } from './caret'

type Step = -1 | 1
const STEPS: Record<string, Step> = { ArrowLeft: -1, Backspace: -1, ArrowRight: 1, Delete: 1 }

const siblingOf = (node: Node, step: Step) => (step < 0 ? node.previousSibling : node.nextSibling)

/** The mention next to a place; keys that go by words also reach one behind blanks. */
function mentionBeside(node: Node, offset: number, step: Step, byWords: boolean): HTMLElement | undefined {
  const isText = node instanceof Text
  let between = isText ? (step < 0 ? node.data.slice(0, offset) : node.data.slice(offset)) : ''
  let next = isText ? siblingOf(node, step) : node.childNodes[step < 0 ? offset - 1 : offset]
  for (; next instanceof Text; next = siblingOf(next, step)) between += next.data
  const isNear = byWords ? !/[^ \u00a0]/.test(between) : !between
  return isNear && next instanceof HTMLElement && next.matches('.mention') ? next : undefined
}

/** The place before or behind a mention, in the text that stands there if there is any. */
function placeBeside(mention: HTMLElement, step: Step): [node: Node, offset: number] {
  const next = siblingOf(mention, step)
  if (next instanceof Text) return [next, step < 0 ? next.length : 0]
  const { childNodes } = mention.parentNode!
  return [mention.parentNode!, [...childNodes].indexOf(mention) + (step < 0 ? 0 : 1)]
}

const mentionAround = (node: Node) =>
  (node instanceof Element ? node : node.parentElement)?.closest<HTMLElement>('.mention')

/**
 * Keeps the mentions of an editor whole: keys step over one and delete it like a letter, and the caret never gets into
 * one. Not every browser sees to that where no text stands beside a mention.
 */
export function useMentionCaret(editor: () => HTMLElement | null | undefined): void {
  function onKeydown(event: KeyboardEvent) {
    const { key, shiftKey, altKey, ctrlKey, metaKey } = event
    const step = STEPS[key]
    const element = editor()
    if (!step || event.defaultPrevented || event.isComposing) return
    if (!element || event.target !== element || !rangeWithin(element)) return
    const [byWords, isOther] = getOs() === 'Mac' ? [altKey, ctrlKey] : [ctrlKey, altKey]
    const isDeletion = !key.startsWith('Arrow')
    const selection = getSelection()!
    if (isOther || metaKey || (shiftKey && key === 'Delete')) return
    if (!selection.isCollapsed && (isDeletion || !shiftKey)) return
    const mention = mentionBeside(selection.focusNode!, selection.focusOffset, step, byWords)
    if (!mention) return
    event.preventDefault()
    const place = placeBeside(mention, step)
    if (isDeletion || shiftKey) selection.extend(...place)
    else selection.collapse(...place)
    if (isDeletion) document.execCommand('delete')
    revealCaret(element)
  }

  function keepOut() {
    const element = editor()
    const range = element && rangeWithin(element)
    if (!range) return
    const { collapsed, startContainer, startOffset, endContainer, endOffset } = range
    const first = mentionAround(startContainer)
    const last = mentionAround(endContainer)
    if (!first && !last) return
    const selection = getSelection()!
    if (first && collapsed) return selection.collapse(...placeBeside(first, startOffset ? 1 : -1))
    const isForward = selection.anchorNode === startContainer && selection.anchorOffset === startOffset
    const start = first ? placeBeside(first, -1) : ([startContainer, startOffset] as const)
    const end = last ? placeBeside(last, 1) : ([endContainer, endOffset] as const)
    if (isForward) selection.setBaseAndExtent(...start, ...end)
    else selection.setBaseAndExtent(...end, ...start)
  }

  useListener('keydown', onKeydown, { target: document })
  useListener('selectionchange', keepOut, { target: document })
}
