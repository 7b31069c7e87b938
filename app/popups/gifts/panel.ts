import type { GiftPanelOptions, PopupOpeners } from '@/core/popups/openers'
import { openPopup, type PopupPromise } from '@/core/popups/popup'

let open: { target: string; panel: PopupPromise<void>; askedAgainAt: number } | undefined

function targetOf({ params, top, right, bottom, left }: GiftPanelOptions): string {
  const receiver = 'targetId' in params ? params.targetId : [params.channelId, params.user?.uid]
  return JSON.stringify([params.targetType, params.islandId, receiver, top, right, bottom, left])
}

/** Whether somebody has asked for the open panel since then: the press that does so is no press beside it. */
export const isAskedAgain = (since: number) => (open?.askedAgainAt ?? 0) >= since

/** Shows the one panel that gives gifts. Asked for the same target again, the open panel stays. */
export const openGiftPanel: PopupOpeners['popupGiftsDialog'] = (options) => {
  const target = targetOf(options)
  if (open?.panel.isOpen()) {
    if (open.target === target) {
      open.askedAgainAt = performance.now()
      return open.panel
    }
    open.panel.close()
  }
  const panel = openPopup(() => import('./GiveGifts.vue'), options)
  open = { target, panel, askedAgainAt: 0 }
  return panel
}
