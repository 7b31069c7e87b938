import Dexie from 'dexie'
import { watch } from 'vue'
import { getChannelDetail } from '@/core/api'
import { localDatabase } from '@/core/messages/database'
import { ApiError, NOT_FOUND } from '@/core/requests/http'
import { store } from '@/core/store'
import { showModal, toast } from '@/core/utils/feedback'
import { formatContentText } from '@/core/utils/text'
import type { ChannelTemplate } from './templates'
import { deleteUnsentMessage } from './unsent'

/** The tokens of messages of which the user has been told. */
const told = new Set<string>()

const isGone = (channelId: number) =>
  getChannelDetail({ channelId }, { allowToastCode: [] }).then(
    () => false,
    (error: unknown) => error instanceof ApiError && error.status === NOT_FOUND,
  )

/** Gives the user back what was written into channels of the open island that are gone: nothing else leads to it. */
async function returnOrphans(): Promise<void> {
  const { island, channelList } = store.state.island
  const { uid } = store.state.user.user
  const rows = await localDatabase.messageNotSend
    .where('[type+relatedId+uid+tk]')
    .between(['channel', Dexie.minKey], ['channel', Dexie.maxKey])
    .filter((row) => row.uid === uid && !told.has(row.tk))
    .sortBy('createTime')
  const missing = rows
    .map(({ value }) => JSON.parse(value) as ChannelTemplate)
    .filter(({ islandId, islandChannelId }) => {
      const isListed = channelList.some(({ id }) => id === Number(islandChannelId))
      return Number(islandId) === island.id && !isListed
    })
  for (const channelId of new Set(missing.map(({ islandChannelId }) => Number(islandChannelId)))) {
    const orphans = missing.filter(({ islandChannelId }) => Number(islandChannelId) === channelId)
    if (!(await isGone(channelId))) continue
    orphans.forEach(({ tk }) => told.add(tk))
    const text = orphans
      .map((message) => formatContentText(message) || `[${message.localFile?.name ?? '表情'}]`)
      .join('\n')
    const { confirm, cancel } = await showModal({
      title: '频道已被删除，消息没有发出',
      content: text,
      confirmText: '复制内容',
      cancelText: '丢弃',
    })
    if (confirm) {
      await navigator.clipboard.writeText(text)
      toast('已复制到剪贴板')
    }
    // A question that was only closed comes again after the next start.
    if (!confirm && !cancel) continue
    const conversation = { type: 'channel' as const, relatedId: channelId, uid }
    await Promise.all(orphans.map(({ tk }) => deleteUnsentMessage({ ...conversation, tk })))
  }
}

let turn = Promise.resolve()
watch(
  () => store.state.island.channelList,
  () => {
    turn = turn
      .then(returnOrphans)
      .catch((error: unknown) => console.error('unsent messages stay unseen', error))
  },
)
