import type { Replies } from '@/core/requests/replies'
import type { Id } from '@/core/types'
import { apiRequest } from '../requests'

const TEXT = 1

/** Sends a private message; without a `chatMsgType` it is a text. */
export const sendChatMessage = (fields: {
  content: string
  toUid: Id
  chatMsgType?: number
  resourceJson?: string
  tk?: string
}) =>
  apiRequest.post<Replies['/message/sendV2']>('/message/sendV2', {
    chatMsgType: TEXT,
    resourceJson: '',
    ...fields,
  })
