import { computed } from 'vue'
import { authPermission } from './permission'
import { store } from './store'
import type { Channel } from './types'

type Listing = Pick<Channel, 'subscriptionPattern' | 'permission'>

/** Whether the channel list shows a channel. Those on sale show to those who can't enter them yet. */
export const isListedChannel = ({ subscriptionPattern, permission }: Listing) =>
  Boolean(subscriptionPattern) || authPermission.VIEW_CHANNEL(permission)

/** The open island's channels that the user is not to know of, wherever somebody is said to be in one. */
export const hiddenChannels = computed(() => {
  const { channelList } = store.state.island
  const hidden = channelList.filter((channel) => !isListedChannel(channel))
  const names = new Set(hidden.map(({ title }) => title))
  for (const channel of channelList) if (isListedChannel(channel)) names.delete(channel.title)
  return { ids: new Set(hidden.map(({ id }) => id)), names }
})
