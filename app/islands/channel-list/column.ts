import { computed, reactive, ref } from 'vue'
import { store } from '@/core/store'
import type { Channel, ChannelGroup } from '@/core/types'
import { isGadget } from './groups'
import type { Viewer } from './menus/menu-entries'

export interface RouteIds {
  /** 0 while the route names no island or channel by number. */
  islandId: number
  channelId: number
}

/** What the user has done to the order of an island. */
export interface OrderChange {
  islandId: number
  steps: ((groups: ChannelGroup[]) => unknown)[]
}

/** What all parts of the channel list share: the groups and what is known about the island and its viewer. */
export function createColumn(route: Readonly<RouteIds>) {
  const groupList = ref<ChannelGroup[]>([])

  const channels = computed(() => {
    const byId = new Map<number, Channel>()
    for (const { channelList } of groupList.value) {
      for (const entry of channelList) if (!isGadget(entry)) byId.set(entry.id, entry)
    }
    return byId
  })

  const canManageResChannel = ref(false)
  const viewer = computed<Viewer>(() => ({
    uid: store.state.user.user.uid,
    isMember: store.state.island.isMember,
    permission: store.state.island.permission,
    devMode: store.state.common.devMode,
    canManageResChannel: canManageResChannel.value,
  }))

  return {
    route,
    groupList,
    viewer,
    /** The island to which the groups belong. */
    shownIslandId: ref(0),
    /** What the user has moved and the service hasn't stored yet. */
    orderChanges: new Set<OrderChange>(),
    /** The island lets its managers set resource channels up. */
    canManageResChannel,
    haveDigitalMedal: ref(false),
    /** The user's own invitation into the island. */
    invitation: reactive({ inviteCode: '', inviteQRCodeText: '', hasFailed: false }),
    /** Voice channels whose members are hidden. */
    voiceFoldMap: reactive(new Map<number, boolean>()),
    /** The voice channel that the user is in. */
    voiceChannelId: computed(() => store.state.voice.voiceState?.channelId ?? 0),

    findChannel: (id?: number | string) => channels.value.get(Number(id)),
    /** Everybody who is listed in a voice channel. */
    listedMembers: () => [...channels.value.values()].flatMap(({ voiceMemberList }) => voiceMemberList ?? []),
  }
}

export type Column = ReturnType<typeof createColumn>
