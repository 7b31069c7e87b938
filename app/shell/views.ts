import { defineAsyncComponent, type Component } from 'vue'

/** Fills the pane of a view that is not there yet. */
const soon = defineAsyncComponent(() => import('./ComingSoon.vue'))
/** Keeps the place of a smaller part that is not there yet. */
const later: Component = { inheritAttrs: false, render: () => null }

/**
 * Views that one subject places in another's layout. Each is registered globally under its name and loads when it is
 * first shown, so that the subjects don't import each other.
 */
export const views: Record<string, Component> = {
  ZuDiscoverItem: defineAsyncComponent(() => import('@/islands/discover/ZuDiscoverItem.vue')),
  ZuIslandMenuBox: later,
  islandListSteam: later,
  ZuAudioWrap: defineAsyncComponent(() => import('@/islands/voice-panel/ZuAudioWrap.vue')),
  ZuMusicSharing: later,
  ZuGroupVoiceMemberList: defineAsyncComponent(
    () => import('@/islands/voice-members/ZuGroupVoiceMemberList.vue'),
  ),
  ZuUserGuide: later,
  ZuVoiceChannelMemberItemHorizontal: defineAsyncComponent(
    () => import('@/islands/voice-members/ZuVoiceChannelMemberItemHorizontal.vue'),
  ),
  ChannelText: defineAsyncComponent(() => import('@/messaging/ChannelText.vue')),
  ChannelVoice: defineAsyncComponent(() => import('@/islands/voice-view/ChannelVoice.vue')),
  VoiceHand: later,
  ZuMemberList: defineAsyncComponent(() => import('@/islands/members/ZuMemberList.vue')),
  ZuChannelLink: soon,
  ZuChannelArticle: soon,
  ZuChannelResource: soon,
  ZuChatDetail: defineAsyncComponent(() => import('@/messaging/chat/ZuChatDetail.vue')),
  ZuNoticeList: defineAsyncComponent(() => import('@/messaging/notices/ZuNoticeList.vue')),
  ZuGroupList: defineAsyncComponent(() => import('@/messaging/notices/ZuGroupList.vue')),
}
