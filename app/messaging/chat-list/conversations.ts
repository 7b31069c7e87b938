import type { Conversation, OnlineState } from '@/core/types'
import { withoutAddresses } from '@/core/utils/text'

/** The list as it shows: one entry a person, offline until their state is known. */
export function toShownList(conversations: Conversation[]): Conversation[] {
  const byPerson = new Map<number, Conversation>()
  for (const conversation of conversations) {
    const { toUid, userOnlineState = 0, userOnlineDevice = 0, usingNftAvatar = 0 } = conversation
    if (byPerson.has(toUid)) continue
    byPerson.set(toUid, { ...conversation, userOnlineState, userOnlineDevice, usingNftAvatar })
  }
  return [...byPerson.values()]
}

/** Takes a conversation's new record in: on top with newer content, else in its place. */
export function putConversation(list: Conversation[], conversation: Conversation): void {
  const index = list.findIndex(({ conversationId }) => conversationId === conversation.conversationId)
  const known = list[index]
  if (!known) {
    list.unshift(conversation)
    return
  }
  const { userOnlineState, userOnlineDevice } = known
  const updated = { ...conversation, userOnlineState, userOnlineDevice }
  if (conversation.lastUpdateTime > known.lastUpdateTime) {
    list.splice(index, 1)
    list.unshift(updated)
  } else {
    list[index] = updated
  }
}

export function takeStates(list: Conversation[], states: OnlineState[]): void {
  const byUid = new Map(states.map((state) => [state.userId, state]))
  for (const conversation of list) {
    const state = byUid.get(conversation.toUid)
    if (!state) continue
    conversation.userOnlineState = state.userOnlineState
    conversation.userOnlineDevice = state.userOnlineDevice
  }
}

/** The preview of a message, whose links show as their text. */
export const previewOf = ({ content }: Conversation) => withoutAddresses(content)
