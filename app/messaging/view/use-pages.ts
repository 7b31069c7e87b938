import { onScopeDispose, reactive, toRaw } from 'vue'
import { getChannelMessages } from '@/core/api'
import { broker } from '@/core/broker'
import { ApiError } from '@/core/http'
import { IslandMsgCache } from '@/core/message-cache'
import { store } from '@/core/store'
import type { ChannelMessage } from '@/core/types'
import { toast } from '@/core/utils/feedback'
import { getChannelFromGroup } from '@/core/utils/islands'
import { isAfter, type ViewMessage } from '../item'
import { mergeUnsentMessages } from '../sending'
import { showLocalFiles } from './local-files'
import type { MessageList } from './message-list'
import type { ListScroll } from './use-list-scroll'

const PAGE_SIZE = 50
/** A list that is longer loses its far end when a page comes to the near one. */
const MESSAGE_WINDOW_CAP = 150
/** Messages before one that is jumped to. */
const LEAD_SIZE = 20

const NO_PERMISSION = -15002
const NOT_FOUND = -15004

interface Options {
  islandId: number
  channelId: number
  list: MessageList
  markRead: (ids?: string) => void
  isBlocked: (uid: number) => boolean
  scroll: Pick<ListScroll, 'leaveTop' | 'release'>
  /**
   * Lets what the broker tells from now on hold over a page on its way, until the function that this gives is called.
   */
  holdChanges: () => () => void
}

/** Loads a channel's messages page by page. Replies that come after the channel was left change nothing. */
export function usePages({ islandId, channelId, list, markRead, isBlocked, scroll, holdChanges }: Options) {
  const pages = reactive({
    /** Of the first page. */
    state: 'loading' as 'loading' | 'failed' | 'ready',
    /** Newer messages exist below those in the list. */
    hasMore: false,
    /** Older ones exist above. */
    historyHasMore: false,
    isLoading: false,
    refreshing: false,
  })
  /** The newest message that a page or the broker has brought. */
  let newest = ''
  let opening: Promise<unknown> = Promise.resolve()
  let isOver = false
  onScopeDispose(() => (isOver = true))

  function noteDelivered(ids: string | undefined) {
    if (ids && isAfter(ids, newest)) newest = ids
  }

  async function fetch(fields: Omit<Parameters<typeof getChannelMessages>[0], 'channelId'>) {
    const { list: page } = await getChannelMessages({ channelId, ...fields }, { disableToastCode: [-1] })
    noteDelivered(page.at(-1)?.ids)
    return page
  }

  /** Adds the messages that the user could not send in the time that a page covers. */
  async function withUnsent(page: ChannelMessage[], startTime = 0, endTime = Infinity) {
    const conversation = { type: 'channel' as const, relatedId: channelId, uid: store.state.user.user.uid }
    const merged = await mergeUnsentMessages({ ...conversation, startTime, endTime }, page)
    showLocalFiles(list, conversation, merged)
    return merged
  }

  /**
   * Whether messages wait behind a page. The broker may have brought one after the service had put the page together.
   */
  const isMoreBehind = (page: ChannelMessage[]) =>
    page.length >= PAGE_SIZE || isAfter(newest, page.at(-1)?.ids ?? list.last()?.ids ?? newest)

  function cachedPage(): ChannelMessage[] | undefined {
    const cached = IslandMsgCache.getMsgList({ islandId, channelId })
    if (!cached?.length) return undefined
    const channel = getChannelFromGroup({ channelId })
    if (channel) channel.shouldWriteUnread = true
    noteDelivered(cached.at(-1)!.ids)
    return structuredClone(toRaw(cached))
  }

  async function newestPage() {
    const page = await fetch({ around: '' })
    IslandMsgCache.setMsgList({ islandId, channelId, msgList: page })
    return page
  }

  /** What came into the list since then, and what no page holds because it is for the user alone. */
  const besides = (shown: Set<ViewMessage>) =>
    list.messages.value.filter((message) => message.isPrivate || !shown.has(message))

  /** Shows the newest messages, `isFresh` not those that are kept on this machine. */
  async function open({ isFresh = false } = {}): Promise<void> {
    const kept = isFresh ? undefined : cachedPage()
    // What is kept shows in the same frame as the channel around it.
    if (kept && !list.first()) {
      list.replace(kept.filter(({ cacheRemove }) => !cacheRemove))
      pages.historyHasMore = kept.length >= PAGE_SIZE
    }
    const shown = list.stored()
    // Without the broker nobody keeps them current: they are the last resort then.
    const isCurrent = kept && !broker.isDisconnected.value
    const page = isCurrent
      ? kept
      : await newestPage().catch((error: unknown) => kept ?? Promise.reject(error))
    const isFull = page.length >= PAGE_SIZE
    const merged = await withUnsent(page, isFull ? page[0]!.createTime : 0)
    if (isOver) return
    list.replace(
      merged.filter(({ cacheRemove }) => !cacheRemove),
      besides(shown),
    )
    Object.assign(pages, { historyHasMore: isFull, hasMore: false })
    markRead()
  }

  /** Brings the part of the channel that shows in line with the service, with what was written behind it since. */
  async function refresh(isAtEnd: () => boolean): Promise<void> {
    const first = list.first()
    const last = list.last()
    if (!first || !last || (isAtEnd() && !pages.hasMore)) return open({ isFresh: true })

    const shown = list.stored()
    const page: ChannelMessage[] = []
    let isEnd = false
    while (!isEnd && !isAfter(page.at(-1)?.ids ?? '', last.ids!)) {
      const after = page.at(-1)?.ids
      const next = await fetch(after ? { after } : { after: first.ids, included: 1 })
      page.push(...next)
      isEnd = next.length < PAGE_SIZE
    }
    const merged = await withUnsent(page, first.createTime, isEnd ? undefined : page.at(-1)!.createTime)
    if (isOver) return
    // An older page may have come meanwhile; it is loaded again.
    if (list.first() !== first) pages.historyHasMore = true
    list.replace(merged, isEnd ? besides(shown) : [])
    pages.hasMore = !isEnd
  }

  /** Shows the messages around one. Gives whether there are any. */
  async function openAround(ids: string): Promise<boolean> {
    const [before, after] = await Promise.all([
      fetch({ before: ids, size: LEAD_SIZE, included: 0 }),
      fetch({ after: ids, included: 1 }),
    ])
    if (isOver || !(before.length + after.length)) return false
    const startTime = before.length >= LEAD_SIZE ? before[0]!.createTime : 0
    const isFull = after.length >= PAGE_SIZE
    const merged = await withUnsent(
      [...before, ...after],
      startTime,
      isFull ? after.at(-1)!.createTime : undefined,
    )
    if (isOver) return false
    list.replace(merged)
    Object.assign(pages, { historyHasMore: before.length >= LEAD_SIZE, hasMore: isMoreBehind(after) })
    markRead(after.at(-1)?.ids)
    return true
  }

  /** The first load; `start` names the message with which to begin. Gives whether that one shows. */
  function begin(start = ''): Promise<boolean> {
    const own = load(start)
    opening = own
    return own
  }

  async function load(start: string): Promise<boolean> {
    pages.state = 'loading'
    try {
      const found = start !== '' && (await openAround(start)) && list.find(start)
      if (isOver) return false
      if (start && !found) toast('该消息已被撤回')
      else if (found && isBlocked(found.uid)) toast('该用户被你拉黑了')
      const isThere = Boolean(found && !isBlocked(found.uid))
      if (!isThere) await open()
      if (isOver) return false
      pages.state = 'ready'
      return isThere
    } catch (error) {
      if (isOver) return false
      pages.state = 'failed'
      const status = error instanceof ApiError ? error.status : undefined
      if (status === NO_PERMISSION) store.commit('UPDATE_CHANNEL', { permission: '0' })
      if (status === NOT_FOUND) store.commit('UPDATE_CHANNEL', { isNotFound: true })
      return false
    }
  }

  /** Gives whether a page came. */
  async function loadOlder(): Promise<boolean> {
    const anchor = list.first()
    if (!anchor || !pages.historyHasMore || pages.refreshing) return false
    pages.refreshing = true
    try {
      const page = await fetch({ before: anchor.ids })
      const isFull = page.length >= PAGE_SIZE
      const merged = await withUnsent(page, isFull ? page[0]!.createTime : 0, anchor.createTime)
      // The list may show another part of the channel by now.
      if (isOver || list.first()?.ids !== anchor.ids) return false
      if (list.messages.value.length > MESSAGE_WINDOW_CAP) {
        list.keepFirst(MESSAGE_WINDOW_CAP)
        pages.hasMore = true
      }
      scroll.leaveTop()
      list.prepend(merged)
      pages.historyHasMore = isFull
      return true
    } catch {
      return false
    } finally {
      pages.refreshing = false
    }
  }

  async function loadNewer(): Promise<boolean> {
    const anchor = list.last()
    if (!anchor || !pages.hasMore || pages.isLoading) return false
    pages.isLoading = true
    try {
      const page = await fetch({ after: anchor.ids })
      const isFull = page.length >= PAGE_SIZE
      const merged = await withUnsent(page, anchor.createTime, isFull ? page.at(-1)!.createTime : undefined)
      if (isOver || list.last()?.ids !== anchor.ids) return false
      if (list.messages.value.length > MESSAGE_WINDOW_CAP) {
        list.keepLast(MESSAGE_WINDOW_CAP)
        pages.historyHasMore = true
      }
      scroll.release()
      list.append(merged)
      pages.hasMore = isMoreBehind(page)
      markRead(page.at(-1)?.ids)
      return true
    } catch {
      return false
    } finally {
      pages.isLoading = false
    }
  }

  const holding =
    <Args extends unknown[], T>(load: (...args: Args) => Promise<T>) =>
    async (...args: Args): Promise<T> => {
      const applyChanges = holdChanges()
      try {
        return await load(...args)
      } finally {
        applyChanges()
      }
    }

  return {
    pages,
    noteDelivered,
    /** The first load has ended, one way or the other. */
    opened: () => opening,
    begin: holding(begin),
    open: holding(open),
    openAround: holding(openAround),
    refresh: holding(refresh),
    loadOlder: holding(loadOlder),
    loadNewer: holding(loadNewer),
  }
}

export type Pages = ReturnType<typeof usePages>
