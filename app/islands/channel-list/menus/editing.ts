import { normaliseChannel } from '@/core/api'
import { useBus } from '@/core/bus'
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
export function useEditing(
  { route, shownIslandId, groupList, findChannel, readOrder, updateSortConfig }: Column,
  openChannel: (channel: Channel) => void,
) {
  const { after } = useTimers()
  let cancelSaving = () => {}
  /** Others hear of something new by the order that holds it, so that is sent until the service has answered. */
  async function saveOrder(order = readOrder(), isRepeated = false): Promise<void> {
    cancelSaving()
    try {
      await updateSortConfig({ order })
    } catch (error) {
      if (!isRepeated) tellFailure(error, '保存频道顺序')
      // A second refusal is meant.
      else if (isRefused(error)) return
      const isHere = () => [route.islandId, shownIslandId.value].every((id) => id === order.islandId)
      cancelSaving = after(RETRY_MS, () => void saveOrder(isHere() ? readOrder() : order, true))
    }
  }

  /** Has the service delete what the column has dropped already; without its consent that comes back. */
  async function confirmDeletion(deleted: Parameters<typeof updateSortConfig>[0], putBack: () => void) {
    try {
      await updateSortConfig(deleted)
    } catch (error) {
      putBack()
      tellFailure(error, '删除')
    }
  }

  /** What a dialog made, unless it was dismissed or the user has gone to another island meanwhile. */
  async function resultOf<T>(dialog: Promise<T>): Promise<T | undefined> {
    const { islandId } = route
    const result = await dialog.catch(() => undefined)
    return route.islandId === islandId ? result : undefined
  }

  async function createGroup() {
    const { islandId } = route
    const made = await resultOf(openers.popupCreateChannelGroup({ islandId, groupTitle: '' }))
    if (!made?.group) return
    // The service's own notice may have brought it already.
    if (!groupList.value.some(({ id }) => id === made.group.id)) addGroup(groupList.value, made.group)
    await saveOrder()
  }

  async function takeChannel(dialog: Promise<{ channel: Channel }>) {
    const made = await resultOf(dialog)
    if (!made?.channel) return
    const channel = normaliseChannel(made.channel)
    if (channel.type !== CHANNEL_TYPE.LINK) openChannel(channel)
    if (!findChannel(channel.id)) addChannel(groupList.value, channel)
    await saveOrder()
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
    if (putBack) await confirmDeletion({ deleteGroupIdArrayJson: JSON.stringify([id]) }, putBack)
  }

  async function deleteChannel({ id, title }: Pick<Channel, 'id' | 'title'>, asks = true) {
    if (asks && !(await isSure('频道', title))) return
    const { channel: open, channelList } = store.state.island
    const next = open.id === id ? neighbourOf(channelList, id) : undefined
    if (open.id === id && !next) store.commit('UPDATE_CHANNEL', {})
    const putBack = removeChannel(groupList.value, id)
    if (!putBack) return
    if (next) openChannel(next)
    await confirmDeletion({ deleteChannelIdArrayJson: JSON.stringify([id]) }, putBack)
  }

  useBus('DELETE_CHANNEL', ({ channel, showConfirmModal }) => void deleteChannel(channel, showConfirmModal))
  useBus('DELETE_CHANNEL_GROUP', (id, title = '', asks) => void deleteGroup({ id, title }, asks))

  return { createGroup, createChannel, copyChannel, deleteGroup, deleteChannel }
}
