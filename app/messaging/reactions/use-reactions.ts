import { onScopeDispose } from 'vue'
import { showBindingMobile } from '@/core/sign-in/mobile-guard'
import { openers } from '@/core/popups/openers'
import { openPopup } from '@/core/popups/popup'
import { store } from '@/core/store'
import type { MessageActions } from '../item'
import { reactionsOf } from '../item/own-reactions'
import { placeInView } from '../item/panel-position'
import { encodeReaction } from '../item/reaction-code'

/** Lets the user react to messages of a channel, and see who did. `element` is the view of the channel. */
export function useReactions(element: () => HTMLElement, react: MessageActions['reaction']) {
  let popup: { close: () => void } | undefined
  const closeReactions = () => popup?.close()
  onScopeDispose(closeReactions)

  const mayOpen = () => {
    closeReactions()
    if (store.state.user.user.uid) return true
    openers.login().catch(() => {})
    return false
  }

  const actions: Pick<MessageActions, 'addReaction' | 'showReactionList'> = {
    async addReaction(comment, position) {
      if (!mayOpen() || showBindingMobile()) return
      const dom = element()
      const picker = openPopup(() => import('./ZuEmojiReaction.vue'), {
        dom,
        ...placeInView(position, dom.getBoundingClientRect()),
      })
      popup = picker
      const reaction = encodeReaction(await picker)
      const known = reactionsOf(comment).find((one) => one.reaction === reaction)
      if (!known?.hasClick) react?.({ comment, reactionObj: known ?? { reaction, count: 0 } })
    },
    showReactionList(item) {
      if (mayOpen()) popup = openPopup(() => import('./ZuReactionList.vue'), { item })
    },
  }
  return { actions, closeReactions }
}
