import { normaliseChannel, updateIslandSortConfig } from '@/core/api'
import { useBus } from '@/core/bus'
import { updateSortConfig } from '@/core/channel-order'
import { CHANNEL_TYPE } from '@/core/constants'
import { isRefused } from '@/core/requests/outcome'
import { useTimers } from '@/core/page/lifetime'
import { openers } from '@/core/popups/openers'
import { store } from '@/core/store'
import type { Channel, ChannelGroup } from '@/core/types'
import { askDangerous } from '@/core/utils/feedback'
import type { Column } from '../column'
import { tellFailure } from '../failure'
import { addChannel, addGroup, neighbourOf, removeChannel, removeGroup, UNGROUPED } from '../groups'

const RETRY_MS = 5000

const isSure = (kind: '分组' | '频道', title: string) =>
  askDangerous({
    title: `删除${kind}`,
    content: `确定要删除${kind}「${title}」吗？此操作不可撤销。`,
    confirmText: '确定',
    cancelText: '我再想想',
  })

/** Creating, copying and deleting groups and channels. */
export function useEditing({ route, groupList }: Column, openChannel: (channel: Channel) => void) {
  const { after } = useTimers()
  type Change = (groups: ChannelGroup[], isRepeated?: boolean) => unknown
  /** Other clients learn of a new group or channel by the stored order, so that is sent until it is answered. */
  async function saveOrder(islandId: number, change: Change, isRepeated = false): Promise<void> {
    try {
      await updateSortConfig(islandId, (groups) => change(groups, isRepeated), {}, updateIslandSortConfig)
    } catch (error) {
      if (!isRepeated) tellFailure(error, '保存频道顺序')
      // After a second refusal it is no use to go on.
      else if (isRefused(error)) return
      after(RETRY_MS, () => void saveOrder(islandId, change, true))
    }
  }

  /** Has the service delete what the column has dropped already; without its consent that comes back. */
  async function confirmDeletion(
    change: Change,
    deleted: Parameters<typeof updateSortConfig>[2],
    putBack: () => void,
  ) {
    try {
      await updateSortConfig(route.islandId, change, deleted)
    } catch (error) {
      putBack()
      tellFailure(error, '删除')
    }
  }

  async function createGroup() {
    const { islandId } = route
    const made = await openers.popupCreateChannelGroup({ islandId, groupTitle: '' }).catch(() => undefined)
    if (!made?.group) return
    const { group } = made
    // The service's own notice may have brought the group already.
    const place = (groups: ChannelGroup[]) =>
      groups.some(({ id }) => id === group.id) || addGroup(groups, group)
    // The user may be in another island by now.
    if (route.islandId === islandId) place(groupList.value)
    await saveOrder(islandId, place)
  }

  async function takeChannel(dialog: Promise<{ channel: Channel }>) {
    const { islandId } = route
    const made = await dialog.catch(() => undefined)
    if (!made?.channel) return
    const channel = normaliseChannel(made.channel)
    const place: Change = (groups, isRepeated) => {
      // The service lists it already, but above gadgets that no stored order names.
      const putBack = removeChannel(groups, channel.id)
      // By the time of a repetition somebody may have moved it.
      if (putBack && isRepeated) putBack()
      else addChannel(groups, channel)
    }
    if (route.islandId === islandId) {
      if (channel.type !== CHANNEL_TYPE.LINK) openChannel(channel)
      place(groupList.value)
    }
    await saveOrder(islandId, place)
  }

  const createChannel = (groupId: number = UNGROUPED) =>
    takeChannel(openers.popupCreateChannel({ islandId: route.islandId, groupId }))

  const copyChannel = ({ id, islandId, title, coverUrl = '', type }: Channel) =>
    takeChannel(
      openers.popupCopyChannel({
        islandId,
        channelId: id,
        channelTitle: title,
        channelCover: coverUrl,
        channelType: type,
      }),
    )

  async function deleteGroup({ id, title }: Pick<ChannelGroup, 'id' | 'title'>, asks = true) {
    if (id <= UNGROUPED || (asks && !(await isSure('分组', title)))) return
    const putBack = removeGroup(groupList.value, id)
    const deleted = { deleteGroupIdArrayJson: JSON.stringify([id]) }
    if (putBack) await confirmDeletion((groups) => removeGroup(groups, id), deleted, putBack)
  }

  async function deleteChannel({ id, title }: Pick<Channel, 'id' | 'title'>, asks = true) {
    if (asks && !(await isSure('频道', title))) return
    const { channel: open, channelList } = store.state.island
    const next = open.id === id ? neighbourOf(channelList, id) : undefined
    if (open.id === id && !next) store.commit('UPDATE_CHANNEL', {})
    const putBack = removeChannel(groupList.value, id)
    if (!putBack) return
    if (next) openChannel(next)
    const deleted = { deleteChannelIdArrayJson: JSON.stringify([id]) }
    await confirmDeletion((groups) => removeChannel(groups, id), deleted, putBack)
  }

  useBus('DELETE_CHANNEL', ({ channel, showConfirmModal }) => void deleteChannel(channel, showConfirmModal))
  useBus('DELETE_CHANNEL_GROUP', (id, title = '', asks) => void deleteGroup({ id, title }, asks))

  return { createGroup, createChannel, copyChannel, deleteGroup, deleteChannel }
}
