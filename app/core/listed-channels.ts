import { computed } from 'vue'
import { isListedChannel } from './permission'
import { store } from './store'

const listed = computed(() => store.state.island.channelList.filter(isListedChannel))

/** The open island's channels that the user may know of: cards name no other as the place where somebody talks. */
export const listedChannelIds = computed(() => new Set(listed.value.map(({ id }) => id)))

/** Names that only channels hidden from the user have. */
export const hiddenChannelNames = computed(() => {
  const known = new Set(listed.value.map(({ title }) => title))
  return new Set(
    store.state.island.channelList.map(({ title }) => title).filter((title) => !known.has(title)),
  )
})
