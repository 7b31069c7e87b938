import type { ObjectDirective } from 'vue'
import { bus } from '@/core/bus'
import { openers, type ContextMenuItem } from '@/core/popups/openers'

export interface ContextMenuBinding {
  value?: ContextMenuItem[]
  /** `left` opens on a plain click; `emitRange` first tells which text is selected. */
  modifiers?: { left?: boolean; emitRange?: boolean }
}

const bound = new WeakMap<Element, ContextMenuBinding>()

function emitSelection() {
  const selection = getSelection()
  if (selection?.type === 'Range') bus.$emit('EVENTBUS_LAST_RANGE', selection.getRangeAt(0))
}

function open(event: MouseEvent) {
  const element = event.currentTarget as HTMLElement
  const { value: list = [], modifiers } = bound.get(element)!
  if (modifiers?.emitRange) emitSelection()
  event.preventDefault()
  event.stopPropagation()
  void openers.showContextMenu({ event, el: element, list })
}

/** Makes an element open the context menu with a list; an empty list opens none. Replaces what was bound before. */
export function bindContextMenu(
  element: HTMLElement,
  { value = [], modifiers = {} }: ContextMenuBinding,
): void {
  bound.set(element, { value, modifiers })
  element.removeEventListener('click', open)
  element.removeEventListener('contextmenu', open)
  if (value.length > 0) element.addEventListener(modifiers.left ? 'click' : 'contextmenu', open)
}

type ListBinding = ContextMenuBinding & { arg?: string }

function bindList(element: HTMLElement, binding: ListBinding) {
  if (binding.arg === 'list') bindContextMenu(element, binding)
}

/** `v-contextmenu:list="items"` */
export const vContextmenu: ObjectDirective<HTMLElement, ContextMenuItem[], 'left' | 'emitRange', 'list'> = {
  mounted: bindList,
  updated: bindList,
}
