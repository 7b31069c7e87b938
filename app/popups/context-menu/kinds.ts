import type { Component } from 'vue'
import { CONTEXT_MENU_KIND } from '@/core/constants'
import NotifyChannel from './NotifyChannel.vue'
import VolumeItem from './VolumeItem.vue'

/** What draws an entry that has a type. It gets the entry as `item` and emits `hide` when its action is done. */
export const kinds: Record<string, Component> = {
  [CONTEXT_MENU_KIND.CONTEXT_MENU_NOTIFY_CHANNEL]: NotifyChannel,
  [CONTEXT_MENU_KIND.CONTEXT_MENU_VOICE]: VolumeItem,
}
