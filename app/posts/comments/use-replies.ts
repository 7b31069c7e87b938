import { ref, shallowRef } from 'vue'
import { getReplyListByPage } from '@/core/api'
import { latest, type LoadState, type PageNumbers } from '@/core/requests'
import type { ArticleComment } from '@/core/types'
import { isSameId } from './kinds'

const PAGE_SIZE = 20

/** The replies of a comment: the first ones came with it, all of them come in pages. They stay in its record. */
export function useReplies(comment: () => ArticleComment) {
  const showAllReply = ref(false)
  const paging = shallowRef<PageNumbers>()
  const state = ref<LoadState>('idle')
  const request = latest()
  let shownPage = 1

  /** Shows a page of all replies; gives whether it stands there. */
  async function open(p = shownPage): Promise<boolean> {
    const owner = comment()
    shownPage = p
    showAllReply.value = true
    state.value = 'loading'
    try {
      const reply = await request.run(() => getReplyListByPage({ commentId: owner.id, p, size: PAGE_SIZE }))
      if (!reply) return false
      owner.replyList = reply.value.list
      paging.value = reply.value.page
      state.value = 'idle'
      return true
    } catch {
      state.value = 'failed'
      return false
    }
  }

  function add(reply: ArticleComment) {
    const owner = comment()
    const { pageIndex, pageCount } = paging.value ?? {}
    owner.replyCount = (owner.replyCount ?? 0) + 1
    owner.replyList ??= []
    const isKnown = owner.replyList.some(({ id }) => isSameId(id, reply.id))
    if (!isKnown && (!showAllReply.value || pageIndex === pageCount)) owner.replyList.push(reply)
  }

  /** After its last reply a page gives way to the one before it, or else to what has moved up. */
  function remove(reply: ArticleComment) {
    const owner = comment()
    owner.replyCount = Math.max(0, (owner.replyCount ?? 0) - 1)
    owner.replyList = owner.replyList?.filter(({ id }) => !isSameId(id, reply.id))
    if (owner.replyList?.length || !owner.replyCount) return
    const { pageIndex = 1, pageCount = 1 } = paging.value ?? {}
    void open(pageIndex === pageCount ? Math.max(1, pageIndex - 1) : pageIndex)
  }
  return { showAllReply, paging, state, open, add, remove }
}
