import { reactive } from 'vue'
import { useRequest } from '@/core/requests'
import type { ViewMessage } from './message'

/** Messages that are being withdrawn; those that have been go when the broker tells of it. */
const withdrawn = reactive(new Set<string>())

/** Private messages have ids of their own, and stand in no channel. */
const nameOf = ({ islandChannelId, ids }: ViewMessage) => `${islandChannelId} ${ids}`

export const isWithdrawn = (item: ViewMessage) => withdrawn.has(nameOf(item))

/** Withdraws a message once, and gives whether the service has accepted. */
export async function withdraw(item: ViewMessage, request: () => Promise<unknown>): Promise<boolean> {
  const name = nameOf(item)
  if (withdrawn.has(name)) return false
  withdrawn.add(name)
  const isDone = await useRequest().run(request)
  if (!isDone) withdrawn.delete(name)
  return isDone
}
