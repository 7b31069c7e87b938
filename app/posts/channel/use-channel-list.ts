import { computed, watch } from 'vue'
import { markChannelMessageRead } from '@/core/api'
import { bus, useBus } from '@/core/bus'
import { useCatchUp } from '@/core/catch-up'
import { POPUP_QUICKVIEW_TYPE } from '@/core/constants'
import { useTimers } from '@/core/lifetime'
import { navigation } from '@/core/navigation'
import { useCursorList } from '@/core/requests'
import { store } from '@/core/store'

const START_DELAY = 200

/** As much of a post as every list needs. */
interface Post {
  ids: string
  uid: number
  islandId: number
  channelId: number
}

interface Options<T> {
  /** The channel whose posts are shown. */
  channelId: () => number
  load: (context?: string) => Promise<{ list: T[]; hasMore: boolean; context: string }>
  /** Another channel is shown, or the user may do something else in this one. */
  onChannel: () => void
}

/** What the views of article and resource channels share: how they begin, page, and open a post. */
export function useChannelList<T extends Post>({ channelId, load, onChannel }: Options<T>) {
  const { after } = useTimers()
  let stopWaiting = () => {}
  let ready = Promise.resolve()
  /** A first page has come, whose first post counts as read. */
  let isRead = true
  const paged = useCursorList<T>(async (context) => {
    await ready
    const page = await load(context)
    if (!context) isRead = false
    return page
  })
  const { list, state, hasMore, reload, more } = paged

  /** Begins anew; of several calls in quick succession only the last one asks the service. */
  function start() {
    stopWaiting()
    ready = new Promise((begin) => (stopWaiting = after(START_DELAY, begin)))
    void reload({ clear: true })
    return ready
  }

  const isWanted = ({ uid }: Post) => !store.state.user.extInfo.blockList.includes(uid)
  /** What somebody answers meanwhile moves up in the list, and the next page brings it again. */
  const pageList = computed(() => {
    const byId = new Map(list.value.filter(isWanted).map((post) => [post.ids, post]))
    return [...byId.values()]
  })
  // A whole page may come from people whom the user has blocked.
  watch([pageList, state], () => {
    if (state.value === 'idle' && list.value.length && !pageList.value.length) void more()
  })

  let latestReadMessageId = ''
  function updateMessageRead({ ids: messageId }: Post) {
    if (!store.state.user.user.uid || messageId === latestReadMessageId) return
    latestReadMessageId = messageId
    if (messageId) markChannelMessageRead({ channelId: channelId(), messageId }).catch(() => {})
  }
  watch(pageList, ([first]) => {
    if (isRead || !first) return
    isRead = true
    updateMessageRead(first)
  })

  const isRouted = computed(() => Number(navigation.current.params.channelId) === channelId())
  /** The post that the address names. */
  const articleId = computed(() => (isRouted.value ? String(navigation.current.params.articleId ?? '') : ''))
  watch(
    articleId,
    (id) => {
      if (!id) return
      const type = POPUP_QUICKVIEW_TYPE.ARTICLE
      bus.$emit('EVENTBUT_OPEN_POPUP_QUICK_VIEW', { type, articleId: id, restart: true })
    },
    { immediate: true },
  )

  watch(() => {
    const { id, permission, hasPassword } = store.state.island.channel
    return `${id} ${permission} ${Boolean(hasPassword)}`
  }, onChannel)
  // What came before the broker's items arrive has to be asked for.
  useBus('MQTT_TOPIC_SUBSCRIBED', () => void (state.value === 'loading' || reload()))
  useCatchUp(paged)

  return {
    list,
    pageList,
    state,
    hasMore,
    more,
    reload,
    start,
    isWanted,
    updateMessageRead,
    articleId,
    /** There is something to show, or may be soon. */
    isListShown: computed(() => pageList.value.length > 0 || hasMore.value || !isRouted.value),
  }
}
