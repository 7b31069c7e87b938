import { getTopMessagesContent } from '../api'
import { store } from '../store'
import type { TopMessageInfo } from '../types'

const MOST = 100

/** Pinned messages by user and channel. */
const kept = new Map<string, TopMessageInfo>()
/** The channel whose pins were last read ahead of its view, and when. */
let ahead = { channelId: 0, time: 0 }
/** A view that opens later than this reads the pins anew. */
const AHEAD_MS = 1000
const nameOf = (channelId: number) => `${store.state.user.user.uid} ${channelId}`

/** What is pinned in a channel as it was last known, so that its bar stands there with the first messages. */
export const keptPins = {
  get: (channelId: number) => kept.get(nameOf(channelId)),
  set(channelId: number, info: TopMessageInfo) {
    if (kept.size >= MOST) kept.clear()
    kept.set(nameOf(channelId), info)
  },
  /** Reads the pins ahead of the view that is about to open. */
  async read(channelId: number) {
    keptPins.set(channelId, await getTopMessagesContent({ channelId }, { allowToastCode: [] }))
    ahead = { channelId, time: performance.now() }
  },
  /** Whether the pins were just read for the view that opens now. */
  takeAhead(channelId: number): boolean {
    const isAhead = ahead.channelId === channelId && performance.now() - ahead.time < AHEAD_MS
    ahead = { channelId: 0, time: 0 }
    return isAhead
  },
}
