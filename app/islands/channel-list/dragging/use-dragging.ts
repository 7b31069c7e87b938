import { ref, shallowRef, watch, type Ref } from 'vue'
import { bus } from '@/core/bus'
import { CHANNEL_TYPE } from '@/core/constants'
import { useTimers } from '@/core/page/lifetime'
import { authPermission } from '@/core/permission'
import { store } from '@/core/store'
import type { Column } from '../column'
import { clip, findEntryPlace, findGroupPlace, findRow, type Mark } from './drop-targets'
import { isGadget, isListed, UNGROUPED } from '../groups'
import { entryPlaceBeside, groupPlaceBeside, hideHeadersAgain, showHiddenHeaders } from './ordering'
import { usePointerDrag, type Point } from './pointer-drag'
import { useOrder } from './use-order'
import { findMember } from '../live-items/voice-members'
import { useVoiceMoves } from './voice-moves'

type DragItem = { title: string } & (
  | { type: 'group'; id: number }
  | { type: 'channel'; id: string }
  | { type: 'voiceMember'; id: number; channelId: number }
)

/** How the dragged row, and the place where it would land, show on the page. */
export interface DragView {
  title: string
  pointer: Point
  mark?: Mark
}

/** Several moves by key in a row are saved as one. */
const SAVE_DELAY = 500

/**
 * Moves rows with the pointer, or with Alt and the arrow keys: groups and their entries for those who manage channels,
 * voice members for those who may send them to another channel.
 */
export function useDragging(column: Column, scroller: Readonly<Ref<HTMLElement | null>>) {
  const { route, groupList, viewer, findChannel } = column
  const { glide, placeGroup, placeEntry, save } = useOrder(column, scroller)
  const { dropMember } = useVoiceMoves(column)
  const { after } = useTimers()

  const isGrabbing = ref(false)
  const dragView = shallowRef<DragView>()
  let currentDragItem: DragItem | undefined
  let draggedRow: HTMLElement | null | undefined
  let drop: (() => unknown) | undefined

  function memberOf(row: HTMLElement, uid: number): DragItem | undefined {
    const channel = findChannel(row.dataset.id)
    const member = channel && findMember(channel, uid)
    if (!member || uid === viewer.value.uid || !authPermission.MOVE_MEMBERS(channel.permission))
      return undefined
    return { type: 'voiceMember', id: uid, channelId: channel.id, title: member.nickName }
  }

  /** What a row stands for, if the user may move it. */
  function itemOf(element: Element): DragItem | undefined {
    const row = element.closest<HTMLElement>('[data-key]')
    const member = element.closest<HTMLElement>('[data-member]')
    if (row && member) return memberOf(row, Number(member.dataset.member))
    if (!authPermission.MANAGE_CHANNELS(viewer.value.permission)) return undefined
    if (row) return { type: 'channel', id: row.dataset.key!, title: row.ariaLabel ?? '' }
    const header = element.closest('.header')
    const id = Number(header?.closest<HTMLElement>('[data-group]')?.dataset.group)
    return header && id > UNGROUPED ? { type: 'group', id, title: header.ariaLabel ?? '' } : undefined
  }

  const rowOf = ({ type, id }: DragItem) => {
    const selectors = {
      group: `[data-group="${id}"] > .header`,
      channel: `[data-key="${id}"]`,
      voiceMember: `[data-member="${id}"] > *`,
    }
    return scroller.value?.querySelector<HTMLElement>(selectors[type])
  }

  function findDrop(item: DragItem, pointer: Point): Mark | undefined {
    const list = scroller.value!
    drop = undefined
    if (item.type === 'group') {
      const found = findGroupPlace(list, pointer, groupList.value)
      if (found) drop = () => placeGroup(item.id, found.place)
      return found?.mark
    }
    if (item.type === 'channel') {
      const found = findEntryPlace(list, pointer, groupList.value)
      if (found) drop = () => placeEntry(item.id, found.place)
      return found?.mark
    }
    const found = findRow(list, pointer)
    const channel = findChannel(found?.place)
    if (channel?.type !== CHANNEL_TYPE.VOICE || channel.id === item.channelId) return undefined
    drop = () => dropMember({ userId: item.id, channelId: item.channelId, toChannelId: channel.id })
    return found?.mark
  }

  function setGrabbing(isOn: boolean) {
    isGrabbing.value = isOn
    bus.$emit('SWITCH_SHOW_TIPS', !isOn)
    if (currentDragItem?.type === 'voiceMember') return
    store.commit('DISABLE_IFRAME', isOn)
    if (isOn) showHiddenHeaders(groupList.value)
    else hideHeadersAgain(groupList.value)
  }

  const { onPointerdown, stop } = usePointerDrag(scroller, {
    pick: (pressed) => (pressed.closest('button') ? undefined : itemOf(pressed)),
    start(item: DragItem) {
      currentDragItem = item
      draggedRow = rowOf(item)
      if (draggedRow) draggedRow.style.opacity = '0.4'
      setGrabbing(true)
    },
    follow(pointer) {
      const item = currentDragItem!
      const mark = findDrop(item, pointer)
      dragView.value = {
        title: item.title,
        pointer: { ...pointer },
        mark: mark && clip(mark, scroller.value!),
      }
    },
    end(isDropped) {
      dragView.value = undefined
      if (draggedRow) draggedRow.style.opacity = ''
      void glide(() => {
        if (isDropped) drop?.()
        setGrabbing(false)
      })
      currentDragItem = undefined
      void save()
    },
  })
  watch(() => route.islandId, stop)

  /** The voice channel above or below in the list. */
  function voiceChannelBeside(channelId: number, step: 1 | -1) {
    const listed = groupList.value.flatMap(({ channelList }) => channelList.filter(isListed))
    const channels = listed.filter((entry) => !isGadget(entry) && entry.type === CHANNEL_TYPE.VOICE)
    return channels[channels.findIndex(({ id }) => id === channelId) + step]
  }

  function moveBy(item: DragItem, step: 1 | -1) {
    if (item.type === 'group') {
      const to = groupPlaceBeside(groupList.value, item.id, step)
      if (to) placeGroup(item.id, to)
    } else if (item.type === 'channel') {
      const to = entryPlaceBeside(groupList.value, item.id, step)
      if (to) placeEntry(item.id, to)
    } else {
      const to = voiceChannelBeside(item.channelId, step)
      if (to) void dropMember({ userId: item.id, channelId: item.channelId, toChannelId: to.id })
    }
  }

  let cancelSave = () => {}
  /** Moves the focused row, which keeps the focus; gives whether the keys ask for that. */
  function moveByKey(event: KeyboardEvent): boolean {
    const step = event.altKey && { ArrowUp: -1 as const, ArrowDown: 1 as const }[event.key]
    if (!step) return false
    event.preventDefault()
    const item = itemOf(event.target as Element)
    if (!item) return true
    void glide(() => {
      showHiddenHeaders(groupList.value)
      moveBy(item, step)
      hideHeadersAgain(groupList.value)
    }).then(() => rowOf(item)?.focus())
    cancelSave()
    cancelSave = after(SAVE_DELAY, save)
    return true
  }

  return { isGrabbing, dragView, onPointerdown, moveByKey }
}
