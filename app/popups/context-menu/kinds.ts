import type { Component } from 'vue'
import { CONTEXT_MENU_KIND } from '@/core/constants'
import ZuMenuManageMember from './ZuMenuManageMember.vue'
import ZuMenuCurrencyManage from './ZuMenuCurrencyManage.vue'
import ZuMenuMoveVoiceMember from './ZuMenuMoveVoiceMember.vue'
import ZuNotifyChannel from './ZuNotifyChannel.vue'
import ZuSetSpeak from './ZuSetSpeak.vue'
import ZuMenuUserBlock from './ZuMenuUserBlock.vue'
import ZuMenuManageVoiceTag from './ZuMenuManageVoiceTag.vue'
import ZuVoice from './ZuVoice.vue'

/** What draws an entry that has a type. It gets the entry as `item` and emits `hide` when its action is done. */
export const kinds: Record<string, Component> = {
  [CONTEXT_MENU_KIND.CONTEXT_MENU_NOTIFY_CHANNEL]: ZuNotifyChannel,
  [CONTEXT_MENU_KIND.CONTEXT_MENU_VOICE]: ZuVoice,
  [CONTEXT_MENU_KIND.CONTEXT_MENU_MANAGE_MEMBERS]: ZuMenuManageMember,
  [CONTEXT_MENU_KIND.CONTEXT_MENU_MANAGE_VOICE_TAG]: ZuMenuManageVoiceTag,
  [CONTEXT_MENU_KIND.CONTEXT_MENU_MOVE_VOICE_MEMBER]: ZuMenuMoveVoiceMember,
  [CONTEXT_MENU_KIND.CONTEXT_MENU_SET_BLACK]: ZuMenuUserBlock,
  [CONTEXT_MENU_KIND.CONTEXT_MENU_SET_SPEAK]: ZuSetSpeak,
  [CONTEXT_MENU_KIND.CONTEXT_MENU_CURRENCY_MANAGE]: ZuMenuCurrencyManage,
}
