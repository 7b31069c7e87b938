import type { PopupOpeners } from '@/core/popups/openers'
import { openPopup } from '@/core/popups/popup'

/** Opens the small user card beside what was clicked. A click on nobody is only swallowed. */
export const showUserInfo: PopupOpeners['showUserInfo'] = ({ event, options, anchor }) => {
  event.preventDefault()
  event.stopPropagation()
  if (!Number(options.uid)) return Promise.resolve()
  const { left, top, width, height } = (
    anchor ?? (event.currentTarget as Element | null)
  )?.getBoundingClientRect() ?? { left: 0, top: 0, width: 0, height: 0 }
  // What was clicked may have gone meanwhile, as the entry of a menu has.
  const rect = width ? { left, top, width, height } : { left: event.x, top: event.y, width: 0, height: 0 }
  return openPopup(() => import('./PopupUserInfo.vue'), {
    anchor: rect,
    options,
    isByKey: event.detail === 0,
  })
}
