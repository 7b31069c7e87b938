import { getTopMessagesContent } from '../api'
import { store } from '../store'
import type { TopMessageInfo } from '../types'

const MOST = 100

/** By user and channel. */
const kept = new Map<string, TopMessageInfo>()
const nameOf = (channelId: number) => `${store.state.user.user.uid} ${channelId}`

/** What is pinned in a channel as it was last known, so that its bar stands there with the first messages. */
export const keptPins = {
  get: (channelId: number) => kept.get(nameOf(channelId)),
  set(channelId: number, info: TopMessageInfo) {
    if (kept.size >= MOST) kept.clear()
    kept.set(nameOf(channelId), info)
  },
  async read(channelId: number) {
    keptPins.set(channelId, await getTopMessagesContent({ channelId }, { allowToastCode: [] }))
  },
}
