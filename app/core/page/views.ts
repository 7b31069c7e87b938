import type { AllowedComponentProps, VNodeProps } from 'vue'
import type { GUIDE_TYPE } from '../constants'
import type { Channel, ChannelGroup, Island, IslandMember, SignedInUser, VoiceMember } from '../types'

/**
 * Props of the views that one subject places in another's layout. Such a view is found by its name, so that the
 * subjects don't import each other; `app/shell/views.ts` says where each lies. Both ends are checked against this.
 */
export interface ViewProps {
  // The island column and the channel list.
  ZuDiscoverItem: { island: Island; hoverModel?: string; isTemplate?: boolean }
  ZuIslandMenuBox: { island: Island; rect: { top: number; left: number }; onClose?: () => void }
  islandListSteam: { user: SignedInUser }
  ZuUserGuide: {
    /** A `GUIDE_TYPE`. */
    type?: keyof typeof GUIDE_TYPE
    onIsGuideCardShow?: (guide: { status: boolean; type: keyof typeof GUIDE_TYPE }) => void
  }
  ZuGroupVoiceMemberList: { item: ChannelGroup }
  ZuVoiceChannelMemberItemHorizontal: {
    user: VoiceMember
    isTalking?: boolean
    islandId: number
    channelId: number
    islandPermission?: string
    channelPermission?: string
    voicePattern?: number
    member?: Partial<IslandMember>
    isGiftsOpen?: boolean
  }
  ZuChatList: object
  ZuAudioWrap: object
  ZuMusicSharing: object

  // Panes of a channel.
  ChannelText: { islandId?: number; channelId?: number; type?: number; handleShowJoin?: () => void }
  ChannelVoice: {
    islandId: number
    channelId: number
    channel: Channel
    handleShowJoin?: () => void
    onSetVoiceMemberCount?: (count: number) => void
  }
  VoiceHand: { uid: number; channelId: number; islandPermission: string; onClose?: () => void }
  ZuMemberList: { islandId?: number; islandPermission?: string }
  ZuChannelLink: object
  ZuChannelArticle: { channelId: number; handleShowJoin?: () => void }
  ZuChannelResource: { channelId: number }
  ZuChatDetail: object
  ZuNoticeList: object
  ZuGroupList: object

  // Windows over the signed-in frame.
  ZuPopupSet: {
    initMenu: number
    initOptions: { popupSetType?: string; [field: string]: unknown }
    onClose?: () => void
  }
  ZuPopupAuth: {
    channel?: Channel
    /** A `POPUP_AUTH_TYPE`. */
    type: number
    groupData?: Pick<ChannelGroup, 'id' | 'title'>
    onClose?: () => void
    'onUpdate:channel'?: (channel: Channel) => void
    onUpdateIsland?: (channel: Channel) => void
  }
  ZuPopupResourceManage: { initSelect: number; options: { query?: string }; onClose?: () => void }
  ZuPopupUserMsg: {
    /** The card is a page of the settings window and shows the signed-in user. */
    isEmbed?: boolean
    options: Record<string, unknown>
    islandIdProps: number
    poapUid?: number
    type?: string
    onClose?: () => void
  }
  ZuPopupDigitalMedal: {
    options: { type: string; poapId: string | number }
    islandIdProps: number
    onClose?: () => void
  }
}

type ViewName = keyof ViewProps

interface View<Props> {
  new (): { $props: Props & VNodeProps & AllowedComponentProps }
}
type Views = { [Name in ViewName]: View<ViewProps[Name]> }

declare module 'vue' {
  interface GlobalComponents extends Views {}
}
