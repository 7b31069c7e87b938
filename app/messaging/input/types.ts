import type { ChannelMessage } from '@/core/types'
import type { Lists } from './mention-record'

export interface InputProps {
  islandId?: number | string
  channelId?: number
  isOwner?: boolean
  isMember?: boolean
  /** Anybody may read this channel, but only subscribers may write in it. */
  isSubscribeText?: boolean
  /** The user may send in this channel. */
  canPub?: boolean
  /** Shows the button that goes back to the newest message. */
  showScrollBottom?: boolean
  /** New messages that arrived while the user read older ones. */
  newMsgCount?: number
  showEmojiBox?: boolean
  /** Opens or closes the emoji box, which belongs to the message view. */
  handleOpenEmojiBox?: () => void
}

/** An edited message as the service takes it; the two lists only for version 0. */
export interface MessageEdit {
  messageId: string
  content: string
  ver: number
  mentionTargetsJson?: string
  hashtagJson?: string
}

export interface InputEvents {
  /** A local copy to show until the service has accepted the message. */
  pushComment: [message: ChannelMessage]
  /**
   * `mentioned` holds whom the edit names for the first time. `removeDraft` is to be called once the service has
   * accepted it.
   */
  updateMsg: [edit: MessageEdit, mentioned: Lists, removeDraft: () => void]
  /** A file that was chosen, pasted from the menu, captured or dropped on the input. */
  uploadFile: [file: File]
  scrollToBottom: [options?: { triggerByClick?: boolean }]
  isSendRateLimit: [isLimited: boolean]
  join: []
}
