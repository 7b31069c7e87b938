import { watch } from 'vue'
import { store } from '../store'
import type { ChannelMessage } from '../types'

const MOST = 20

/** Bots' answers by channel, oldest first. */
const kept = new Map<number, ChannelMessage[]>()
watch(
  () => store.state.user.user.uid,
  () => kept.clear(),
  { flush: 'sync' },
)

function forget({ islandChannelId, ids }: Partial<Pick<ChannelMessage, 'islandChannelId' | 'ids'>>) {
  const channelId = Number(islandChannelId)
  const others = kept.get(channelId)?.filter((answer) => answer.ids !== ids)
  if (others) kept.set(channelId, others)
}

/** What bots tell the user alone in a channel. The service sends it once, and no page of messages holds it. */
export const privateAnswers = {
  in: (channelId: number): readonly ChannelMessage[] => kept.get(channelId) ?? [],
  /** Keeps an answer until the user signs out. It replaces an earlier form of the same answer. */
  keep(answer: ChannelMessage) {
    if (!answer.ids) return
    forget(answer)
    const channelId = Number(answer.islandChannelId)
    const answers = [...privateAnswers.in(channelId), { ...answer, isPrivate: 1 }]
    kept.set(channelId, answers.slice(-MOST))
  },
  forget,
}
