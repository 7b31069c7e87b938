import type { PopupOpeners } from '@/core/popups/openers'
import { openPopup, type PopupPromise } from '@/core/popups/popup'

/** The card that was asked for last. */
let last: { opener: Element | null; uid: number; card: PopupPromise<void>; isLoading: boolean } | undefined

/**
 * Opens the small user card beside what was clicked. A click on nobody is only swallowed, and so is another one for the
 * card that is on its way.
 */
export const showUserInfo: PopupOpeners['showUserInfo'] = ({ event, options, anchor }) => {
  event.preventDefault()
  event.stopPropagation()
  const uid = Number(options.uid)
  if (!uid) return Promise.resolve()
  const opener = anchor ?? (event.currentTarget as Element | null)
  if (last?.card.isOpen()) {
    if (last.isLoading && last.opener === opener && last.uid === uid) return last.card
    last.card.close()
  }
  const { left, top, width, height } = opener?.getBoundingClientRect() ?? {
    left: 0,
    top: 0,
    width: 0,
    height: 0,
  }
  // What was clicked may have gone meanwhile, as the entry of a menu has.
  const rect = width ? { left, top, width, height } : { left: event.x, top: event.y, width: 0, height: 0 }
  const card = openPopup(() => import('./PopupUserInfo.vue'), {
    anchor: rect,
    opener,
    options,
    isByKey: event.detail === 0,
    onLoaded: () => void (last!.isLoading = false),
  })
  last = { opener, uid, card, isLoading: true }
  return card
}
