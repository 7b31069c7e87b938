import type { MessageReaction } from '@/core/types'
import type { ViewMessage } from './message'

/** Where a panel opens that belongs to a message, or the point of a right click. */
export interface PanelPosition {
  /** Pixels from an edge of the window. */
  top?: number
  bottom?: number
  /** Pixels from a side of the channel's view. */
  right?: number
  left?: number
  type?: 'rightClick'
  pos?: { x: number; y: number }
}

interface DeleteOptions {
  /** False only takes the message out of the list. */
  callApi?: boolean
  reason?: string
  noticeChannelId?: number
}

/** What a list lets its messages do. A message offers only what its list can carry out. */
export interface MessageActions {
  preview: (item: ViewMessage) => void
  delete: (item: ViewMessage, options?: DeleteOptions) => void
  top: (request: { messageId: string; pin: boolean }) => void
  reaction?: (request: { comment: ViewMessage; reactionObj: MessageReaction }) => void
  addReaction?: (item: ViewMessage, position: PanelPosition) => void
  showReactionList?: (item: ViewMessage) => void
  giveGifts?: (item: ViewMessage, position: PanelPosition) => void
  reference?: (item: ViewMessage) => void
  /** Goes to the message that a reply answers. */
  referenceClick?: (ids: string) => void
  edit?: (item: ViewMessage) => void
  resend?: (item: ViewMessage) => void
  showTopMessageListBySystemMsg?: () => void
  /** Goes from the pinned copy of a message to its place in the channel. */
  topMessageTransfer?: (ids: string) => void
}
