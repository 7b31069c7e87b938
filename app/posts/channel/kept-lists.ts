import { store } from '@/core/store'

/** Where a list was scrolled to: how far into which of its parts, so that pictures that load above it move nothing. */
export interface ScrollPosition {
  part: number
  offset: number
}

/** How a channel was left: its posts, where the next page goes on, and what else its view shows. */
export interface KeptList<T, View> {
  list: T[]
  next: { hasMore: boolean; context: string }
  position: ScrollPosition
  view: View
}

const MOST = 12

const kept = new Map<string, KeptList<unknown, unknown>>()
/** What one account may read is nothing for the next one. */
const keyOf = (channelId: number) => `${store.state.user.user.uid} ${channelId}`

/** Gives how the channel was left, once. */
export function takeKept<T, View>(channelId: number): KeptList<T, View> | undefined {
  const key = keyOf(channelId)
  const found = kept.get(key)
  kept.delete(key)
  return found as KeptList<T, View> | undefined
}

/** Keeps the channels that were left last. */
export function keepList<T, View>(channelId: number, left: KeptList<T, View>): void {
  kept.set(keyOf(channelId), left)
  if (kept.size > MOST) kept.delete([...kept.keys()][0]!)
}
