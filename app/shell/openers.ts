import type { ModalOutcome, PopupOpeners } from '@/core/openers'
import { openPopup } from '@/core/popup'
import { showContextMenu } from '@/popups/context-menu'

/** Popups of the subjects; each loads its component when it is first opened. */
export const subjectOpeners = {
  showContextMenu,

  joinIsland: () => openPopup(() => import('@/popups/joining/PopupJoinIsland.vue')),
  async realName({ success }) {
    const outcome = await openPopup<ModalOutcome>(() => import('@/popups/joining/RealNameCheck.vue'))
    success?.(outcome)
    return outcome
  },
  showIslandCard: (options) =>
    openPopup(() => import('@/popups/island-card/ZuIslandCard.vue'), { ...options }),
} satisfies Partial<PopupOpeners>
