import { CHANNEL_TYPE } from '@/core/constants'
import { store } from '@/core/store'

interface NoticeGroup {
  title: string
  channels: { id: number; title: string }[]
}

/** No channel is told. */
export const NO_NOTICE = 0

/** The open island's text channels as the channel list groups them, behind the choice of none. */
export function noticeGroups(): NoticeGroup[] {
  const { channelList, groupList } = store.state.island
  const groups = new Map<number | undefined, NoticeGroup>()
  for (const { id, title, type, groupId } of channelList) {
    if (type !== CHANNEL_TYPE.TEXT) continue
    if (!groups.has(groupId)) {
      groups.set(groupId, {
        title: groupList.find((group) => group.id === groupId)?.title ?? '',
        channels: [],
      })
    }
    groups.get(groupId)!.channels.push({ id, title })
  }
  return [{ title: '', channels: [{ id: NO_NOTICE, title: '不设置' }] }, ...groups.values()]
}
