import { isWebAddress } from '@contract/outside-addresses'
import { inject, provide, watch, type InjectionKey, type Ref } from 'vue'
import { openers, type ContextMenuItem } from '@/core/popups/openers'
import { useRequest } from '@/core/requests'
import { store } from '@/core/store'
import type { ChannelGroup } from '@/core/types'
import { copyToClipboard } from '@/core/utils/clipboard'
import { openGadget } from '@/core/utils/gadgets'
import { dealKivoLink, dealOtherLink } from '@/core/utils/links'
import { useViewport } from '@/widgets/row-window'
import { useChannelItems } from './live-items/channel-items'
import { createColumn, type RouteIds } from './column'
import { useDisplayReports } from './display-reports'
import { useDragging } from './dragging/use-dragging'
import { useEditing } from './menus/editing'
import type { Entry } from './groups'
import { useIslandMembership } from './joining'
import { useIslandLoading } from './loading/use-loading'
import { entryMenu, groupMenu, type RowActions } from './menus/menu-entries'
import { useOpening } from './opening'
import { useListScroll } from './scrolling'
import { useSettings } from './menus/settings'
import { useVoiceItems } from './live-items/voice-items'

type Element = Readonly<Ref<HTMLElement | null>>

/** Everything that the channel list does; its rows reach it through `useChannelList`. */
export function createChannelList(route: Readonly<RouteIds>, scroller: Element, content: Element) {
  const column = createColumn(route)
  const membership = useIslandMembership(column)
  const opening = useOpening(column, membership.joinIsland)
  const editing = useEditing(column, opening.openChannel)
  const settings = useSettings(column, editing)
  const scrolling = useListScroll(column, scroller)
  const reports = useDisplayReports(column, scroller)
  const viewport = useViewport(scroller, content)
  // `useViewport` follows sizes, which may stay the same when groups change places.
  watch(() => column.groupList.value.map(({ id }) => id), viewport.drawNear, { flush: 'post' })
  const loading = useIslandLoading(column, {
    onVisit: opening.resumeVoiceJoin,
    onShown(isOpening) {
      void scrolling.showPlace(isOpening)
      void reports.watchRows()
    },
  })
  useChannelItems(column, loading.fetchIslandInfo)
  useVoiceItems(column, loading.refreshData)

  const actions: RowActions = {
    ...settings,
    ...editing,
    copyId: (id) => void copyToClipboard(id),
    openOwnLink: dealKivoLink,
    // Managers write these links: only web addresses open, no other programs.
    openInBrowser: (url) => isWebAddress(url) && dealOtherLink(url),
    openGadgetOutside: (gadget) => void useRequest().run(() => openGadget(gadget, true)),
  }

  function openMenu(event: MouseEvent, list: ContextMenuItem[]) {
    event.preventDefault()
    event.stopPropagation()
    if (list.length > 0) void openers.showContextMenu({ event, list })
  }

  const list = {
    ...column,
    ...membership,
    ...opening,
    ...editing,
    ...settings,
    ...scrolling,
    ...loading,
    ...reports,
    ...useDragging(column, scroller),
    viewport,
    openEntryMenu: (event: MouseEvent, entry: Entry) =>
      openMenu(event, entryMenu(entry, column.viewer.value, actions, store.state.island.channelList.length)),
    openGroupMenu: (event: MouseEvent, group: ChannelGroup) =>
      openMenu(event, groupMenu(group, column.viewer.value, actions)),
  }
  provide(key, list)
  return list
}

type ChannelList = ReturnType<typeof createChannelList>

const key: InjectionKey<ChannelList> = Symbol('the channel list')

export const useChannelList = (): ChannelList => inject(key)!
