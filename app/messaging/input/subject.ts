import { shallowRef } from 'vue'
import { store } from '@/core/store'
import type { ChannelMessage } from '@/core/types'
import { quoteOf, type QuotedMessage } from '../item/quote'
import { useEscapeWhile } from '../pickers'
import { contentWithNames, messageMarkup, type EditedMessage } from './mention-markup'
import type MessageEditor from './MessageEditor.vue'

type Editor = InstanceType<typeof MessageEditor>

/** The message that is answered or edited. */
interface Subject {
  /** What the bar above the editor shows of it. */
  shown: QuotedMessage
  answered?: ChannelMessage
  edited?: EditedMessage
  /** Brings back what was written before the edit began. */
  restore?: () => void
}

/** The message that what is being written belongs to. */
export function useSubject(editor: () => Editor | null) {
  const subject = shallowRef<Subject>()
  const myUid = () => store.state.user.user.uid

  function leave() {
    const { restore } = subject.value ?? {}
    subject.value = undefined
    restore?.()
  }
  useEscapeWhile(() => Boolean(subject.value), leave)

  return {
    subject,
    leave,
    answer(message: ChannelMessage) {
      leave()
      const shown = { ...quoteOf(message, myUid()), content: contentWithNames(message, myUid()) }
      subject.value = { shown, answered: message }
    },
    edit(message: EditedMessage) {
      const input = editor()
      if (!input) return
      leave()
      const before = input.editor!.innerHTML
      // The stored draft stays that of the text to which the user comes back.
      const releaseDraft = input.holdDraft()
      const restore = () => {
        input.replaceAll(before)
        releaseDraft()
      }
      const content = `正在编辑：${contentWithNames(message, myUid())}`
      subject.value = { shown: { content }, edited: message, restore }
      input.replaceAll(messageMarkup(message, myUid()))
    },
  }
}

/** What a new message says about the one that it answers. */
export const referenceTo = (answered: ChannelMessage | undefined) =>
  answered && {
    referencedMessageId: answered.ids,
    referencedMessageIds: answered.ids,
    referencedMessage: { ...answered, referencedMessage: null },
  }
