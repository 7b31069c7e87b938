import { onScopeDispose, reactive, ref, shallowRef, watch, type Ref } from 'vue'
import { fetchConversationId, getChatMessages, syncConversationRead } from '@/core/api'
import { broker } from '@/core/broker'
import { bus, useBus } from '@/core/bus'
import { store } from '@/core/store'
import type { ChatMessage } from '@/core/types'
import { isLocal, type ViewMessage } from '../item'
import { mergeUnsentMessages, readUnsentFile } from '../sending'
import { createMessageList } from '../view/message-list'
import { useListScroll } from '../view/use-list-scroll'
import { usePageTriggers } from '../view/use-page-triggers'
import { CHAT_IMAGE_BOX, toListed } from './message'

const PAGE_SIZE = 20
/** A longer list is cut to its newest messages when another one comes. */
const MOST = 100
const KEPT = 50

type ElementRef = Readonly<Ref<HTMLElement | null>>

interface Elements {
  listElement: ElementRef
  content: ElementRef
  /** The placeholder above the oldest message. */
  upper: ElementRef
}

/** The private conversation with one other user, from the time it is opened until another one is. */
export function useChat(toUid: number, islandId: string, { listElement, content, upper }: Elements) {
  const myUid = store.state.user.user.uid
  const list = createMessageList('', CHAT_IMAGE_BOX)
  const scroll = useListScroll(listElement, content)
  const partner = shallowRef<Awaited<ReturnType<typeof fetchConversationId>>>()
  const newMsgCount = ref(0)
  const pages = reactive({
    state: 'loading' as 'loading' | 'failed' | 'ready',
    historyHasMore: true,
    refreshing: false,
  })
  let isOver = false
  onScopeDispose(() => {
    isOver = true
    broker.leaveConversation$()
  })

  async function open() {
    pages.state = 'loading'
    try {
      const found = await fetchConversationId({ otherUid: toUid, islandId })
      if (isOver) return
      partner.value = found
      broker.enterConversation$(found.conversationId)
      bus.$emit('REFRESH_USERSTATUS_CONVERSATION', found)
      await loadPage()
      pages.state = 'ready'
      markRead()
      scroll.toEnd()
    } catch (error) {
      console.warn('无法通信', error)
      pages.state = 'failed'
    }
  }

  /** A copy from before a restart shows its file from the disk. */
  async function withLocalFile(message: ChatMessage): Promise<ChatMessage> {
    const { tk, localFile, resourceInfo } = message
    if (!tk || !localFile || resourceInfo?.resourceUrl) return message
    const key = { type: 'chat' as const, relatedId: toUid, uid: myUid, tk }
    const file = await readUnsentFile(key, localFile).catch(() => undefined)
    if (!file) return message
    const read = { ...resourceInfo, resourceUrl: file.path, coverUrl: file.path }
    return { ...message, resourceInfo: read, resourceJson: JSON.stringify(read) }
  }

  /** Puts the page before the oldest message on top, with what the user could not send in its time. */
  async function loadPage(): Promise<boolean> {
    const { conversationId } = partner.value!
    const anchor = list.first()
    const { list: page } = await getChatMessages({
      conversationId,
      before: anchor?.ids ?? 0,
      size: PAGE_SIZE,
    })
    const hasMore = page.length >= PAGE_SIZE
    const span = {
      startTime: hasMore ? page[0]!.createTime : 0,
      endTime: anchor?.createTime ?? Date.now(),
    }
    const merged = await mergeUnsentMessages({ type: 'chat', relatedId: toUid, uid: myUid, ...span }, page)
    const shown = await Promise.all(merged.map(withLocalFile))
    // A cut may have taken the messages that the page belongs to.
    if (isOver || (anchor && list.first()?.ids !== anchor.ids)) return false
    scroll.leaveTop()
    list.prepend(shown.map(toListed))
    pages.historyHasMore = hasMore
    return true
  }

  async function loadOlder(): Promise<boolean> {
    if (pages.state !== 'ready' || pages.refreshing || !pages.historyHasMore) return false
    pages.refreshing = true
    try {
      return await loadPage()
    } catch {
      return false
    } finally {
      pages.refreshing = false
    }
  }
  usePageTriggers(listElement, { upper }, { pages, loadOlder, loadNewer: async () => false })

  function markRead() {
    const latest = list.last()
    if (!latest || !partner.value) return
    const { conversationId } = partner.value
    syncConversationRead({ conversationId, lastTimestamp: latest.createTime }).catch(() => {})
  }

  /** Takes a message over: a local copy, or the service's of an own or of the other user's message. */
  function receive(message: ChatMessage) {
    const listed = toListed(message)
    if (!list.put(listed)) return
    if (scroll.isAtEnd.value && list.messages.value.length > MOST + 1) {
      list.keepLast(KEPT + 1)
      pages.historyHasMore = true
    }
    if (message.senderUid !== myUid) markRead()
    if (scroll.isFarFromEnd.value && !isLocal(listed)) newMsgCount.value++
    else scroll.toEnd()
  }

  const isHere = (conversationId: unknown) =>
    partner.value !== undefined && Number(conversationId) === partner.value.conversationId

  useBus('CHAT_MESSAGE', (message) => {
    if (isHere(message.conversationId)) receive(message)
  })
  useBus('RECALL_CHAT_MESSAGE', ({ conversationId, messageId, id }) => {
    if (isHere(conversationId)) list.remove(({ ids }) => ids === String(messageId ?? id))
  })
  useBus('UPDATE_MEMBER_INFO_BYUID', ({ userId, data }) => {
    const { avatarUrl, auditAvatarUrl, nickName, auditNickName, usingNftAvatar } = data
    const given = Object.entries({ avatarUrl, auditAvatarUrl, nickName, auditNickName, usingNftAvatar })
    const changes = Object.fromEntries(given.filter(([, value]) => value !== undefined))
    for (const message of list.messages.value) if (message.uid === userId) Object.assign(message, changes)
  })

  /** Loads what was written while the broker could not tell. */
  async function catchUp() {
    if (pages.state === 'failed') return open()
    if (pages.state !== 'ready') return
    const { conversationId } = partner.value!
    let page: ChatMessage[] = []
    do {
      const after = list.last()?.ids ?? 0
      const reply = await getChatMessages({ conversationId, after, size: PAGE_SIZE }).catch(() => undefined)
      if (isOver) return
      page = reply?.list ?? []
      page.forEach(receive)
    } while (page.length >= PAGE_SIZE)
  }
  useBus('MQTT_RECONNECTED_AFTER_LOSS', catchUp)

  watch(scroll.isFarFromEnd, (isFar) => {
    if (!isFar) newMsgCount.value = 0
  })
  void open()

  return {
    list,
    scroll,
    pages,
    partner,
    newMsgCount,
    open,
    receive,
    takeOut: ({ key }: ViewMessage) => list.remove((message) => message.key === key),
  }
}
