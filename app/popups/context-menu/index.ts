import { bus } from '@/core/bus'
import { isOnMarkedText } from '@/core/page/clicks'
import type { ContextMenuItem, PopupOpeners } from '@/core/popups/openers'
import { openPopup, type PopupPromise } from '@/core/popups/popup'
import ContextMenu from './ContextMenu.vue'
import { kinds } from './kinds'

let current: PopupPromise<void> | undefined

const COPY = '复制'
/** The text is still marked while the menu is open. */
const copyMarked: ContextMenuItem = {
  title: COPY,
  iconName: 'copy',
  cb: () => void document.execCommand('copy'),
}

/**
 * Shows the one context menu at the pointer, in place of the one that is open. An empty list only keeps the platform's
 * menu away. A right click on marked text copies just that.
 */
export const showContextMenu: PopupOpeners['showContextMenu'] = ({ event, el, list }) => {
  event.preventDefault()
  event.stopPropagation()
  const isMarked = event.type === 'contextmenu' && isOnMarkedText(event)
  const isOther = (item: ContextMenuItem) => typeof item === 'string' || item.title !== COPY
  const items = (isMarked ? [copyMarked, ...list.filter(isOther)] : list)
    .map((item) => (typeof item === 'string' ? { title: item } : item))
    .filter(({ type }) => !type || type in kinds)
  if (items.length === 0) return Promise.resolve()

  if (current?.isOpen()) current.close()
  // What is marked may stand in the user's card, and goes with it.
  else if (!isMarked) bus.$emit('HIDE_USER_INFO')
  current = openPopup(async () => ({ default: ContextMenu }), { event, el, items })
  return current
}
