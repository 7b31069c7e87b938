import { reactive } from 'vue'
import { useRequest } from '@/core/requests'
import type { ViewMessage } from './message'

/** Messages that are being withdrawn. They leave their list when the broker tells of the withdrawal. */
const withdrawn = reactive(new Set<string>())

/** The channel is part of the name, as a private message may have the same id as a channel's. */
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
