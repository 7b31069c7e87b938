import { watch } from 'vue'
import { editChannelMessage, getChannelMessage } from '@/core/api'
import { useRequest } from '@/core/requests'
import { askQuietly } from '@/core/requests/http'
import { isUnanswered } from '@/core/requests/outcome'
import { inTurn } from '@/core/requests/turns'
import type { ChannelMessage } from '@/core/types'
import type { Lists, MessageEdit } from '../input'
import { forgetEdit, unsavedEdits } from '../item/unsaved-edits'
import type { MessageList } from './message-list'

/** Saves the user's edits of a channel's messages. Until the service has them they lie over its messages. */
export function useMessageEdits(channelId: number, list: Pick<MessageList, 'find' | 'patch'>) {
  async function save(edit: MessageEdit, fields: Partial<ChannelMessage>) {
    const { messageId, content } = edit
    const before = list.find(messageId)?.content
    try {
      await editChannelMessage({ ...edit, channelId })
    } catch (error) {
      if (!isUnanswered(error)) throw error
      const stored = await askQuietly(() => getChannelMessage({ channelId, messageId })).catch(
        () => undefined,
      )
      if (stored?.content !== content) throw error
    }
    // The broker may have brought this edit already, and a later one from another device.
    if (list.find(messageId)?.content === before) list.patch(messageId, fields)
  }

  async function updateMsg(edit: MessageEdit, mentioned: Lists, removeDraft: () => void) {
    const { messageId, ...content } = edit
    const known = { ...list.find(messageId), ...unsavedEdits.get(messageId)?.fields }
    const { mentionUsers = [], mentionRoles = [], mentionChannels = [] } = known
    const fields = {
      ...content,
      status: 2,
      mentionUsers: mentionUsers.concat(mentioned.mentionUsers ?? []),
      mentionRoles: mentionRoles.concat(mentioned.mentionRoles ?? []),
      mentionChannels: mentionChannels.concat(mentioned.mentionChannels ?? []),
    }
    const own = { fields, removeDraft }
    unsavedEdits.set(messageId, own)
    const isSaved = await inTurn(`edit ${messageId}`, () => useRequest().run(() => save(edit, fields)))
    // The user may have changed the text once more.
    if (unsavedEdits.get(messageId) !== own) return
    if (isSaved) forgetEdit(messageId)
    else unsavedEdits.set(messageId, { ...own, hasFailed: true })
  }

  // A later item or page can show that the service has an edit that seemed to have failed.
  const isThere = (ids: string) => list.find(ids)?.content === unsavedEdits.get(ids)!.fields.content
  watch(
    () => [...unsavedEdits.keys()].filter((ids) => unsavedEdits.get(ids)!.hasFailed && isThere(ids)),
    (arrived) => arrived.forEach(forgetEdit),
  )
  return { updateMsg }
}
