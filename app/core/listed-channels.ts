import { computed } from 'vue'
import { isListedChannel } from './permission'
import { store } from './store'

/** The open island's channels that the user is not to know of, wherever somebody is said to be in one. */
export const hiddenChannels = computed(() => {
  const { channelList } = store.state.island
  const hidden = channelList.filter((channel) => !isListedChannel(channel))
  const names = new Set(hidden.map(({ title }) => title))
  for (const channel of channelList) if (isListedChannel(channel)) names.delete(channel.title)
  return { ids: new Set(hidden.map(({ id }) => id)), names }
})
