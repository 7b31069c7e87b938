import { computed, watch, type Ref } from 'vue'
import { getChannelDetail, getIsland, getIslandChannels } from '@/core/api'
import { useLoad } from '@/core/requests'
import { store } from '@/core/store'
import type { Channel, Island, IslandMember } from '@/core/types'

/** The island of a post, and what the reader is and may do there. */
export interface ArticleIslandInfo {
  island: Partial<Island>
  permission: string
  isMember: boolean
  member: Partial<IslandMember>
}

/** What holds until the post's island is known. */
export const UNKNOWN_ISLAND: ArticleIslandInfo = { island: {}, permission: '', isMember: false, member: {} }

interface Placed {
  islandId?: number
  channelId?: number
}

/**
 * The island of a post or a comment. Of the open one the store knows everything; another is asked for, and counts only
 * for what was written there.
 */
export function useIslandInfo(record: Readonly<Ref<Placed | undefined>>) {
  const open = store.state.island
  const islandId = computed(() => record.value?.islandId ?? 0)
  const isOpen = computed(() => open.island.id === islandId.value)
  const { data, reload } = useLoad(() => getIsland({ islandId: islandId.value }))
  watch(islandId, (id) => id && !isOpen.value && void reload(), { immediate: true })

  const articleIslandInfo = computed((): ArticleIslandInfo => {
    if (!islandId.value) return UNKNOWN_ISLAND
    if (isOpen.value) {
      const { island, permission, isMember, member } = open
      return { island, permission, isMember, member }
    }
    if (data.value?.island.id !== islandId.value) return UNKNOWN_ISLAND
    const { island, permission = '', isMember, member } = data.value
    return { island, permission, isMember: Boolean(isMember), member: member ?? {} }
  })
  return { articleIslandInfo, islandId, isOpen }
}

/** The same for a post, with its channel and the channels that can be named in comments on it. */
export function useArticlePlace(article: Readonly<Ref<Placed | undefined>>) {
  const open = store.state.island
  const { articleIslandInfo, islandId, isOpen } = useIslandInfo(article)
  const channelId = computed(() => article.value?.channelId ?? 0)
  const isOpenChannel = computed(() => open.channel.id === channelId.value)

  const channel = useLoad(() => getChannelDetail({ channelId: channelId.value }))
  const channels = useLoad(() => getIslandChannels({ islandId: islandId.value }))
  watch(channelId, (id) => id && !isOpenChannel.value && void channel.reload())
  watch(islandId, (id) => id && !isOpen.value && void channels.reload())

  const articleChannel = computed((): Partial<Channel> => {
    if (!channelId.value) return {}
    if (isOpenChannel.value) return open.channel
    const known = channel.data.value?.channel
    return known?.id === channelId.value ? known : {}
  })
  const articleChannelList = computed((): Channel[] => {
    if (isOpen.value) return open.channelList
    const known = channels.data.value?.list ?? []
    return known[0]?.islandId === islandId.value ? known : []
  })
  return { articleIslandInfo, articleChannel, articleChannelList }
}
