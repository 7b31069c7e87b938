import { onScopeDispose } from 'vue'
import { CHANNEL_TYPE, REWARD_TARGET_TYPE } from '@/core/constants'
import { openers } from '@/core/popups/openers'
import { showBindingMobile } from '@/core/sign-in/mobile-guard'
import { store } from '@/core/store'
import type { PanelPosition, ViewMessage } from '../item'
import { placeInView } from '../item/panel-position'

/** Opens the panel that gives gifts for a message. */
export function useGifts(channelId: number, element: () => HTMLElement) {
  let panel: ReturnType<typeof openers.popupGiftsDialog> | undefined
  const closeGifts = () => panel?.close?.()
  onScopeDispose(closeGifts)

  function giveGifts(item: ViewMessage, position: PanelPosition) {
    if (!store.state.user.user.uid) return void openers.login()
    if (showBindingMobile()) return
    const { ids = '', islandId } = item
    const isVoice = store.state.island.channel.type === CHANNEL_TYPE.VOICE
    panel = openers.popupGiftsDialog({
      ...placeInView(position, element().getBoundingClientRect()),
      params: {
        targetId: ids,
        targetType: REWARD_TARGET_TYPE.CHANNEL_MESSAGE,
        islandId,
        targetItem: item,
      },
      dom: element(),
      reportParams: { type: isVoice ? 3 : 1, groupId: islandId, channelId, messageId: ids },
    })
  }
  return { giveGifts, closeGifts }
}
