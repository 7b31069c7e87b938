import type { DirectiveBinding, ObjectDirective } from 'vue'
import { isDesktopClient } from '@/core/utils/environment'
import { checkAllFileSize, checkMediaFileSize } from '@/core/utils/files'

type Taker = (file?: File, text?: string) => void
type Modifier = 'file' | 'media' | 'text' | 'disabled' | 'desktop'
type Binding = DirectiveBinding<Taker | undefined, Modifier>

const bindings = new WeakMap<Element, Binding>()

function refuse(event: Event) {
  event.preventDefault()
  event.stopPropagation()
}

function droppedFile({ items, files }: DataTransfer): File | undefined {
  return items[0]?.webkitGetAsEntry?.()?.isDirectory ? undefined : files[0]
}

function onDrop(event: DragEvent) {
  refuse(event)
  const { modifiers, value: take } = bindings.get(event.currentTarget as Element)!
  const { file: wantsFile, media: wantsMedia, text: wantsText } = modifiers
  const wantsAny = !wantsFile && !wantsMedia && !wantsText
  const file = droppedFile(event.dataTransfer!)
  const isFile =
    file && (((wantsFile || wantsAny) && checkAllFileSize(file)) || (wantsMedia && checkMediaFileSize(file)))
  if (isFile) return take?.(file)
  const text = event.dataTransfer!.getData('text/plain')
  if (text && (wantsText || wantsAny)) take?.(undefined, text)
}

/** Hands over a file or a text that is dropped on the element. */
export const vDropfile: ObjectDirective<HTMLElement, Taker | undefined, Modifier> = {
  mounted(element, binding) {
    const { disabled, desktop } = binding.modifiers
    if (disabled || (desktop && isDesktopClient)) {
      element.addEventListener('dragstart', refuse)
      return
    }
    bindings.set(element, binding)
    element.addEventListener('dragover', refuse)
    element.addEventListener('drop', onDrop)
  },
  updated(element, binding) {
    if (bindings.has(element)) bindings.set(element, binding)
  },
}
