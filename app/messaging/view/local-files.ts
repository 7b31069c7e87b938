import type { ChannelMessage } from '@/core/types'
import { isLocal, isMedia, resourceOf } from '../item'
import { readUnsentFile } from '../sending'
import type { MessageList } from './message-list'

type Conversation = Omit<Parameters<typeof readUnsentFile>[0], 'tk'>

/** Copies from before a restart have lost the address of their picture or video: they get the file itself to show. */
export function showLocalFiles(
  list: MessageList,
  conversation: Conversation,
  messages: ChannelMessage[],
): void {
  for (const message of messages) {
    const { tk, localFile } = message
    const resourceInfo = resourceOf(message)
    if (!isLocal(message) || !isMedia(message) || !tk || !localFile || resourceInfo.resourceUrl) continue
    readUnsentFile({ ...conversation, tk }, localFile)
      .then(({ path }) => {
        const found = { ...resourceInfo, resourceUrl: path }
        // The message itself is changed, too, as it may not be in the list yet.
        Object.assign(message, { resourceInfo: found, resourceJson: JSON.stringify(found) })
        if (list.holds(message)) list.put(message)
      })
      // The frame stays empty, and sending again asks for the file.
      .catch(() => {})
  }
}
