/** The one way out for every message that the user writes, and the store of those that have not arrived yet. */
import './orphans'

export { MESSAGE_DATA_TYPE } from './kinds'
export { resendMessage } from './resend'
export { ownSender } from './sender'
export { sendMessage } from './send'
export type { ChannelTemplate, ChatTemplate, OutgoingChannelMessage } from './templates'
export { deleteUnsentMessage, listUnsentMessages, mergeUnsentMessages, readUnsentFile } from './unsent'
