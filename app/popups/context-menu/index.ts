import { bus } from '@/core/bus'
import type { PopupOpeners } from '@/core/popups/openers'
import { openPopup, type PopupPromise } from '@/core/popups/popup'
import ContextMenu from './ContextMenu.vue'
import { kinds } from './kinds'

let current: PopupPromise<void> | undefined

/**
 * Shows the one context menu at the pointer, in place of the one that is open. An empty list only keeps the platform's
 * menu away.
 */
export const showContextMenu: PopupOpeners['showContextMenu'] = ({ event, el, list }) => {
  event.preventDefault()
  event.stopPropagation()
  const items = list
    .map((item) => (typeof item === 'string' ? { title: item } : item))
    .filter(({ type }) => !type || type in kinds)
  if (items.length === 0) return Promise.resolve()

  if (current?.isOpen()) current.close()
  else bus.$emit('HIDE_USER_INFO')
  current = openPopup(async () => ({ default: ContextMenu }), { event, el, items })
  return current
}
