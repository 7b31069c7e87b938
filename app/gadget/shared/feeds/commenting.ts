/** Writing comments and choosing what to do with them, for every view that shows some. */
import { reactive } from 'vue'
import { useRequest } from '@/core/requests'
import type { Id } from '@/core/types'
import { offerActions } from '../../kit'
import { deleteComment, type FeedComment } from '../../runtime/api'
import { toast } from '../../runtime/feedback'
import { login } from '../../runtime/navigation'
import { useSave } from '../../runtime/save'
import { user } from '../../runtime/store'

/** A second press within this time is no second comment. */
const PAUSE = 1000

/**
 * The state of a `<CommentBar>`. `send` posts the text and puts the service's record in its place; `replyCommentId` is
 * missing when the text answers what the view itself is about. A text stays until the service has it.
 */
export function useCommentBar(send: (content: string, replyCommentId?: Id) => Promise<unknown>) {
  const { isBusy, save } = useSave()
  let next = 0
  const bar = reactive({
    text: '',
    placeholder: '',
    replyCommentId: undefined as Id | undefined,
    /** Setting it gives the field the keyboard. */
    focus: false,
    isBusy,

    /** Empties the field; the placeholder says whom the next text answers. */
    begin(placeholder: string, replyCommentId?: Id) {
      Object.assign(bar, { text: '', placeholder, replyCommentId })
    },
    /** The same for somebody who wants to write now. */
    ask(placeholder: string, replyCommentId?: Id) {
      bar.begin(placeholder, replyCommentId)
      bar.focus = true
    },
    async submit() {
      const { text, replyCommentId } = bar
      if (!text.trim()) return toast('评论内容不能为空')
      if (!user.user.uid) return login()
      if (performance.now() < next) return
      if (!(await save(() => send(text, replyCommentId), '加载中'))) return
      next = performance.now() + PAUSE
      // By now the view may be about something else.
      if (bar.text === text) bar.text = ''
      toast('成功评论')
    },
  })
  return bar
}
export type CommentBarState = ReturnType<typeof useCommentBar>

/**
 * Offers to answer a comment and, to its author and the post's, to delete it; that is done before `removed` hears of
 * it.
 */
export function openCommentMenu(
  comment: FeedComment,
  {
    postId,
    postUid,
    isOfFossils,
    reply,
    removed,
  }: { postId: Id; postUid?: number; isOfFossils: boolean; reply: () => void; removed: () => void },
): Promise<void> {
  const { uid } = user.user
  async function remove() {
    if (await useRequest().run(() => deleteComment({ postId, commentId: comment.id }))) removed()
  }
  const isOwn = uid > 0 && [comment.uid, postUid].includes(uid)
  const actions = [
    { title: '回复', act: reply, isOffered: true },
    { title: '更新化石图鉴', act: () => toast('暂不支持'), isOffered: isOfFossils },
    { title: '删除', act: remove, isOffered: isOwn },
  ]
  return offerActions(
    actions
      .filter(({ isOffered }) => isOffered)
      .map(({ title, act }) => ({ title, act: () => (user.user.uid ? act() : login()) })),
  )
}
