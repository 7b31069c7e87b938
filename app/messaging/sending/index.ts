/** The one way out for every message that the user writes, and the store of those that have not arrived yet. */
export { MESSAGE_DATA_TYPE, type MessageKind, type MessageKinds } from './kinds'
export { readLocalFile, type ReadFile } from './local-file'
export { resendMessage, type ResendOptions } from './resend'
export { ownSender } from './sender'
export { SEND_TIMEOUT_MS, sendMessage, type SendOptions } from './send'
export type { ChannelTemplate, ChatTemplate, OutgoingChannelMessage, OutgoingChatMessage } from './templates'
export {
  deleteUnsentMessage,
  listUnsentMessages,
  mergeUnsentMessages,
  readUnsentFile,
  saveUnsentMessage,
  type UnsentKey,
} from './unsent'
