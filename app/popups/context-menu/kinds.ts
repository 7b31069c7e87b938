import type { Component } from 'vue'
import { CONTEXT_MENU_KIND } from '@/core/constants'
import ManageMember from './ManageMember.vue'
import ManagePoints from './ManagePoints.vue'
import MoveVoiceMember from './MoveVoiceMember.vue'
import NotifyChannel from './NotifyChannel.vue'
import SetSpeak from './SetSpeak.vue'
import UserBlock from './UserBlock.vue'
import VoiceTags from './VoiceTags.vue'
import VolumeItem from './VolumeItem.vue'

/** What draws an entry that has a type. It gets the entry as `item` and emits `hide` when its action is done. */
export const kinds: Record<string, Component> = {
  [CONTEXT_MENU_KIND.CONTEXT_MENU_NOTIFY_CHANNEL]: NotifyChannel,
  [CONTEXT_MENU_KIND.CONTEXT_MENU_VOICE]: VolumeItem,
  [CONTEXT_MENU_KIND.CONTEXT_MENU_MANAGE_MEMBERS]: ManageMember,
  [CONTEXT_MENU_KIND.CONTEXT_MENU_MANAGE_VOICE_TAG]: VoiceTags,
  [CONTEXT_MENU_KIND.CONTEXT_MENU_MOVE_VOICE_MEMBER]: MoveVoiceMember,
  [CONTEXT_MENU_KIND.CONTEXT_MENU_SET_BLACK]: UserBlock,
  [CONTEXT_MENU_KIND.CONTEXT_MENU_SET_SPEAK]: SetSpeak,
  [CONTEXT_MENU_KIND.CONTEXT_MENU_CURRENCY_MANAGE]: ManagePoints,
}
