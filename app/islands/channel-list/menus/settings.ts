import { bus, useBus } from '@/core/bus'
import { POPUP_AUTH_TYPE, SHARE_TYPE } from '@/core/constants'
import { openers } from '@/core/popups/openers'
import { askQuietly } from '@/core/requests/http'
import { store } from '@/core/store'
import type { Channel, ChannelGroup, Island } from '@/core/types'
import { getAuditNickName } from '@/core/utils/audit'
import { copyToClipboard } from '@/core/utils/clipboard'
import { ifSoon } from '@/core/utils/if-soon'
import type { Column } from '../column'
import { readInvitation } from '../loading/extras'
import { invitationLink } from './invitation'
import type { IslandMenuAction } from './menu-entries'

const GADGET_FRAME_LAYER = 9

/** Opens one of the client's own gadget pages in the gadget frame. */
function openOwnGadget(page: string, query: Record<string, string>) {
  const url = `${location.origin}/gadget/${page}?${new URLSearchParams(query)}`
  bus.$emit('EVENTBUS_OPEN_GADGET_FRAME', { url, zIndex: GADGET_FRAME_LAYER })
}

/** Invitations, settings and what else the menus of the island and its entries lead to. */
export function useSettings(
  column: Column,
  { createGroup, createChannel }: { createGroup: () => unknown; createChannel: () => unknown },
) {
  const { route, invitation, viewer, findChannel } = column

  /** Offers the invitation into a channel, or into the island, for sharing. */
  async function invite(channel?: Channel) {
    const island = store.state.island.island as Island
    const isHere = () => route.islandId === island.id
    if (invitation.hasFailed) {
      await ifSoon(askQuietly(() => readInvitation(column, island.id, isHere)))
      if (!isHere()) return
    }
    const { user } = store.state.user
    void openers.popupShareFrame({
      type: channel ? SHARE_TYPE.CHANNEL : SHARE_TYPE.ISLAND,
      islandId: route.islandId,
      islandTitle: island.title,
      channelTitle: channel?.title,
      inviter: viewer.value.uid ? user.prevNickName : '',
      copyLink: invitationLink(island, invitation, channel),
    })
  }

  const openGroupSettings = (groupData: ChannelGroup) =>
    bus.$emit('SWITCH_POPUPAUTH', { type: POPUP_AUTH_TYPE.GROUP, groupData })
  const openChannelSettings = (channel: Channel) =>
    bus.$emit('SWITCH_POPUPAUTH', { type: POPUP_AUTH_TYPE.CHANNEL, channel })

  async function setChannelNotices({ id: channelId, title }: Channel) {
    const options = { channelId, title, notifyType: 'channel' as const }
    const { value: chosen } = await openers.popupChannelsNotifySetting(options)
    const channel = findChannel(channelId)
    if (channel && typeof chosen === 'object') channel.notifySetting = chosen.notifySetting
  }

  function updateNickname() {
    const { uid } = viewer.value
    const nickName = getAuditNickName(store.state.island.member, uid) ?? ''
    void openers.popupUpdateNickname({ islandId: route.islandId, userId: uid, nickName })
  }

  function setIslandNotices() {
    const { island, member } = store.state.island
    void openers.popupNotifySetting({
      islandId: island.ids,
      title: island.title ?? '',
      notifyType: 'island',
      value: member.notifySetting,
    })
  }

  const { island: islandState } = store.state
  const ids = () => islandState.island.ids ?? String(route.islandId)

  const islandActions: Partial<Record<IslandMenuAction, () => unknown>> = {
    copy_gNo: () => copyToClipboard(islandState.island.gNo, '已复制群号'),
    copy_id: () => copyToClipboard(ids()),
    invite: () => invite(),
    create_group: createGroup,
    create_channel: createChannel,
    push_setting: setIslandNotices,
    modify_nickname: updateNickname,
    manage_roles: () => bus.$emit('SWITCH_POPUPAUTH', { type: POPUP_AUTH_TYPE.ISLAND }),
    resource_manage: () => bus.$emit('SWITCH_RESOURCE_MANAGE', {}),
    invite_ranking: () => openers.popupInviteRankList(),
    'digital-medal': () => bus.$emit('SWITCH_POPUPDIGITAL'),
    'open-currency': () => openOwnGadget('currency.html#/user-home', { islandId: ids() }),
    'open-level': () =>
      openOwnGadget('level.html#/exp-tasks', { islandId: ids(), otherUid: String(islandState.member.uid) }),
    manage_gadget: () => openers.popupGadgetManage({ islandId: route.islandId }),
  }

  useBus('EVENTBUS_OPEN_CHANNEL_SETTING', ({ channel, settingType }) => {
    if (!channel) {
      if (settingType === 'invite') void invite()
      return
    }
    const listed = findChannel(channel.id)
    if (!listed) return
    if (settingType === 'setting') openChannelSettings(listed)
    if (settingType === 'notify') void setChannelNotices(listed).catch(() => {})
  })

  return { invite, openGroupSettings, openChannelSettings, islandActions }
}
