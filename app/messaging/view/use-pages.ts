import { reactive } from 'vue'
import { broker } from '@/core/broker'
import { privateAnswers } from '@/core/messages/private-answers'
import { useIsGone } from '@/core/page/lifetime'
import { ApiError, NO_PERMISSION, NOT_FOUND } from '@/core/requests/http'
import { store } from '@/core/store'
import type { ChannelMessage } from '@/core/types'
import { toast } from '@/core/utils/feedback'
import { isAfter, toViewMessage, type ViewMessage } from '../item'
import type { MessageList } from './message-list'
import { createNextPages, type PagesState } from './next-pages'
import { createPageReader, PAGE_SIZE } from './page-reader'
import type { ListScroll } from './use-list-scroll'

/** Messages before one that is jumped to. */
const LEAD_SIZE = 20

interface Options {
  islandId: number
  channelId: number
  list: MessageList
  markRead: (ids?: string) => void
  isBlocked: (uid: number) => boolean
  scroll: Pick<ListScroll, 'leaveTop' | 'release' | 'arrived'>
  /**
   * Called before a page is asked for; the function that it gives makes the broker's changes since then again.
   */
  holdChanges: () => () => void
}

/** Loads a channel's messages page by page. Replies that come after the channel was left change nothing. */
export function usePages({ islandId, channelId, list, markRead, isBlocked, scroll, holdChanges }: Options) {
  const pages: PagesState = reactive({
    state: 'loading',
    hasMore: false,
    historyHasMore: true,
    isLoading: false,
    refreshing: false,
  })
  const isOver = useIsGone()
  const reader = createPageReader({ islandId, channelId }, list)
  const { fetch, withUnsent, isMoreBehind, cachedPage, newestPage } = reader
  const nextPages = createNextPages({ pages, list, reader, markRead, scroll, isOver })

  /** How often the list has been replaced. An answer that was asked for before that may be older than what shows. */
  let turns = 0
  function show(page: ChannelMessage[], others?: ViewMessage[]) {
    turns++
    list.replace(page, others)
  }

  /** What came into the list after `shown` was noted, and what no page holds because it is for the user alone. */
  const besides = (shown: Set<ViewMessage>) => [
    ...list.messages.value.filter((message) => message.isPrivate || !shown.has(message)),
    ...privateAnswers
      .in(channelId)
      .filter((answer) => !list.holds(answer))
      .map((answer) => toViewMessage(answer)),
  ]
  const forUserAlone = () => besides(new Set(list.messages.value))

  /** Shows the newest messages, `isFresh` not those that are kept on this machine. */
  async function open({ isFresh = false } = {}): Promise<void> {
    const kept = isFresh ? undefined : cachedPage()
    // What is kept shows in the same frame as the channel around it.
    if (kept && !list.first()) {
      list.replace(
        kept.filter(({ cacheRemove }) => !cacheRemove),
        forUserAlone(),
      )
      pages.historyHasMore = kept.length >= PAGE_SIZE
    }
    const shown = list.stored()
    const turn = turns
    // Without the broker nobody keeps the cached messages current: they are the last resort then.
    const isCurrent = kept && !broker.isDisconnected.value
    const page = isCurrent
      ? kept
      : await newestPage().catch((error: unknown) => kept ?? Promise.reject(error))
    const isFull = page.length >= PAGE_SIZE
    const merged = await withUnsent(page, isFull ? page[0]!.createTime : 0)
    if (isOver()) return
    if (turn !== turns) return open({ isFresh: true })
    show(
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
    const turn = turns
    const page: ChannelMessage[] = []
    let isEnd = false
    while (!isEnd && !isAfter(page.at(-1)?.ids ?? '', last.ids!)) {
      const after = page.at(-1)?.ids
      const next = await fetch(after ? { after } : { after: first.ids, included: 1 })
      page.push(...next)
      isEnd = next.length < PAGE_SIZE
    }
    const merged = await withUnsent(page, first.createTime, isEnd ? undefined : page.at(-1)!.createTime)
    if (isOver()) return
    if (turn !== turns) return refresh(isAtEnd)
    // An older page may have come meanwhile; it is loaded again.
    if (list.first() !== first) pages.historyHasMore = true
    show(merged, isEnd ? besides(shown) : [])
    pages.hasMore = !isEnd
  }

  /** Shows the messages around one. Gives whether there are any. */
  async function openAround(ids: string): Promise<boolean> {
    const [before, after] = await Promise.all([
      fetch({ before: ids, size: LEAD_SIZE, included: 0 }),
      fetch({ after: ids, included: 1 }),
    ])
    if (isOver() || !(before.length + after.length)) return false
    const startTime = before.length >= LEAD_SIZE ? before[0]!.createTime : 0
    const isFull = after.length >= PAGE_SIZE
    const merged = await withUnsent(
      [...before, ...after],
      startTime,
      isFull ? after.at(-1)!.createTime : undefined,
    )
    if (isOver()) return false
    const hasMore = isMoreBehind(after.length ? after : before.slice(-1))
    show(merged, hasMore ? [] : forUserAlone())
    Object.assign(pages, { historyHasMore: before.length >= LEAD_SIZE, hasMore })
    markRead(after.at(-1)?.ids)
    return true
  }

  /** The first load; `start` names the message with which to begin. Gives whether it shows; rejects if that fails. */
  async function begin(start = ''): Promise<boolean> {
    pages.state = 'loading'
    try {
      const found = start !== '' && (await openAround(start)) && list.find(start)
      if (isOver()) return false
      if (start && !found) toast('该消息已被撤回')
      else if (found && isBlocked(found.uid)) toast('该用户被你拉黑了')
      const isThere = Boolean(found && !isBlocked(found.uid))
      if (!isThere) await open()
      if (isOver()) return false
      pages.state = 'ready'
      return isThere
    } catch (error) {
      if (isOver()) return false
      pages.state = 'failed'
      const status = error instanceof ApiError ? error.status : undefined
      if (status === NO_PERMISSION) store.commit('UPDATE_CHANNEL', { permission: '0' })
      if (status === NOT_FOUND) store.commit('UPDATE_CHANNEL', { isNotFound: true })
      throw error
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
    noteDelivered: reader.noteDelivered,
    begin: holding(begin),
    open: holding(open),
    openAround: holding(openAround),
    refresh: holding(refresh),
    loadOlder: holding(nextPages.loadOlder),
    loadNewer: holding(nextPages.loadNewer),
  }
}

export type Pages = ReturnType<typeof usePages>
