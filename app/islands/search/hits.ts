import { computed, ref, watch } from 'vue'
import { isListedChannel } from '@/core/permission'
import { useTokenList } from '@/core/requests'
import { store } from '@/core/store'
import { EVERY_CHANNEL, type IslandSearch, type SearchType } from './search'

interface Page {
  islandId: number
  channelId: number
  keyword: string
  pageToken: string
  /** What the user chose beside the channel. */
  choice: number
}

interface Options<Hit> {
  search: IslandSearch
  /** The scope in which the hits stand alone. */
  type: SearchType
  /** The `CHANNEL_TYPE`s whose channels can hold such hits. */
  channelTypes: number[]
  firstChoice: number
  load: (page: Page) => Promise<{ list?: Hit[] | null; pageToken?: string | null }>
}

/** Messages or posts with the searched word, page by page, while the user looks for nothing else. */
export function useHits<Hit>({ search, type, channelTypes, firstChoice, load }: Options<Hit>) {
  const choice = ref(firstChoice)
  const pages = useTokenList((pageToken = '') => {
    const { islandId, currentChannelId: channelId, keyword } = search
    return load({ islandId, channelId, keyword, pageToken, choice: choice.value })
  })
  const channels = computed(() => [
    { title: '全部', value: EVERY_CHANNEL },
    ...store.state.island.channelList
      .filter((channel) => channelTypes.includes(channel.type) && isListedChannel(channel))
      .map(({ id, title }) => ({ title, value: id })),
  ])
  watch(
    () => [search.searchTypeSelect === type && search.keyword, search.currentChannelId, choice.value],
    ([isAsked]) => {
      if (isAsked) void pages.reload({ clear: true })
    },
    { immediate: true },
  )
  return { pages, choice, channels }
}
