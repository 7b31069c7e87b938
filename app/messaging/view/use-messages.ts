import { computed, onMounted, ref, watch, type Ref } from 'vue'
import { useBus } from '@/core/bus'
import { navigation } from '@/core/navigation'
import { store } from '@/core/store'
import type { ChannelMessage } from '@/core/types'
import { getChannelFromGroup } from '@/core/utils/islands'
import { createMessageList } from './message-list'
import { useJumps } from './use-jumps'
import { useListScroll } from './use-list-scroll'
import { useLiveItems } from './use-live-items'
import { usePageTriggers } from './use-page-triggers'
import { usePages } from './use-pages'
import { useReadMarks } from './use-read-marks'
import { useUnread } from './use-unread'

/** More live messages than these are cut to the newest. */
const LIVE_MESSAGE_CAP = 100
const LIVE_MESSAGE_KEEP = 50
/** While the user reads older messages, so many new ones come into the list; the others are only counted. */
const MOST_UNSEEN = 10

type ElementRef = Readonly<Ref<HTMLElement | null>>

interface Elements {
  listElement: ElementRef
  content: ElementRef
  /** The placeholders at the ends of the list. */
  upper: ElementRef
  lower: ElementRef
}

/** How far the user had read when the channel was opened; from now on nothing in it is unread. */
function takeUnread(channelId: number) {
  const listed = getChannelFromGroup({ channelId })
  const { channel } = store.state.island
  const { countUnreadMessage = 0, latestReadMessageIds = '' } =
    channel.id === channelId ? channel : (listed ?? {})
  if (listed) listed.countUnreadMessage = 0
  return { countUnreadMessage, latestReadMessageIds }
}

/** The messages of one channel: as they are loaded, arrive, are read and are gone to. */
export function useMessages(islandId: number, channelId: number, elements: Elements) {
  const { listElement, content } = elements
  const { countUnreadMessage, latestReadMessageIds } = takeUnread(channelId)
  const myUid = () => store.state.user.user.uid
  const blocked = computed(() => new Set(store.state.user.extInfo.blockList))

  const list = createMessageList(countUnreadMessage ? latestReadMessageIds : '')
  const scroll = useListScroll(listElement, content)
  const isOnShow = () => Boolean(listElement.value?.offsetParent)
  const { markRead } = useReadMarks(islandId, channelId, list, isOnShow)
  const isBlocked = (uid: number) => blocked.value.has(uid)
  const loading = usePages({ islandId, channelId, list, markRead, scroll, isBlocked })
  const { pages } = loading
  const unread = useUnread(listElement, list, countUnreadMessage)
  const { locateMsg, scrollToMessage } = useJumps(listElement, list, loading, scroll, unread.clear)
  usePageTriggers(listElement, elements, loading)
  watch(
    () => pages.refreshing,
    (isLoading) => {
      if (!isLoading) void unread.watchFirstNew()
    },
  )
  /** Messages of others that the user has still to scroll to. */
  const newMsgCount = ref(0)

  async function begin() {
    const { start = '' } = navigation.current.query
    const isThere = await loading.begin(String(start))
    if (isThere) await scrollToMessage(String(start), { smooth: false })
    else scroll.toEnd()
    void unread.watchFirstNew()
  }
  onMounted(begin)
  watch(
    () => navigation.current.query.start,
    (start) => {
      const isHere = navigation.current.path === `/channel/${islandId}/${channelId}`
      if (start && isHere) void locateMsg(String(start))
    },
  )
  watch([scroll.isAtEnd, () => pages.hasMore], ([isAtEnd, hasMore]) => {
    if (isAtEnd && !hasMore) newMsgCount.value = 0
  })

  function countUnseen({ uid }: ChannelMessage) {
    if (uid !== myUid() && !isBlocked(uid)) newMsgCount.value++
  }

  /** Keeps the list short while messages pour in, or counts those that the user has still to come to. */
  function settle(message: ChannelMessage) {
    if (!scroll.isAtEnd.value) {
      countUnseen(message)
      if (newMsgCount.value > MOST_UNSEEN) pages.hasMore = true
    } else if (list.messages.value.length > LIVE_MESSAGE_CAP) {
      list.keepLast(LIVE_MESSAGE_KEEP)
      pages.historyHasMore = true
    }
  }

  function receive(message: ChannelMessage) {
    loading.noteDelivered(message.ids)
    if (pages.hasMore) return countUnseen(message)
    if (list.put(message)) settle(message)
    if (message.uid === myUid()) void markRead(message.ids)
  }
  useLiveItems({ islandId, channelId, list, onMessage: receive })

  async function catchUp() {
    const missed = await loading.catchUp(() => scroll.isAtEnd.value)
    missed.forEach(settle)
  }
  useBus('MQTT_RECONNECTED_AFTER_LOSS', catchUp)
  useBus('MQTT_TOPIC_SUBSCRIBED', catchUp)

  async function showLatest() {
    unread.clear()
    await loading.open().catch(() => {})
  }

  async function handleScrollToLatest({ triggerByClick = false } = {}) {
    newMsgCount.value = 0
    const isNear = !pages.hasMore
    if (!isNear) await showLatest()
    scroll.toEnd({ smooth: triggerByClick && isNear })
  }

  function gotoFirstNewMessage() {
    const read = Number(latestReadMessageIds) > 0 ? latestReadMessageIds : list.first()?.ids
    const target = unread.firstNew()?.ids ?? read
    unread.clear()
    void locateMsg(target, { blink: false })
  }

  return {
    list,
    pages,
    scroll,
    unreadCount: unread.count,
    newMsgCount,
    isBlocked,
    begin,
    showLatest,
    handleScrollToLatest,
    gotoFirstNewMessage,
    locateMsg,
  }
}

export type Messages = ReturnType<typeof useMessages>
