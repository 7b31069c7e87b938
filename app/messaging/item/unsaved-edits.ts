import { shallowReactive } from 'vue'
import { store } from '@/core/store'
import type { ChannelMessage } from '@/core/types'

/** What the user has made of a message that the service still has as it was. */
interface UnsavedEdit {
  fields: Partial<ChannelMessage>
  /** It didn't get through. Otherwise it is on its way. */
  hasFailed?: boolean
  removeDraft: () => void
}

/** By the ids of their messages. The messages themselves go on holding what the service has. */
export const unsavedEdits = shallowReactive(new Map<string, UnsavedEdit>())

/** The service has the edit, or the message has gone: nothing of it is kept. */
export function forgetEdit(ids: string): void {
  unsavedEdits.get(ids)?.removeDraft()
  unsavedEdits.delete(ids)
}

type Edited = Partial<Pick<ChannelMessage, 'ids' | 'uid'>>

/** Another user of this window sees only what the service has. */
export const unsavedEditOf = ({ ids = '', uid }: Edited) =>
  uid === store.state.user.user.uid ? unsavedEdits.get(ids) : undefined

/** A message as its row shows it: with the user's edit while that is on its way, else as it is. */
export function withEdit<Message extends Edited>(message: Message): Message {
  const edit = unsavedEditOf(message)
  return edit && !edit.hasFailed ? { ...message, ...edit.fields } : message
}
