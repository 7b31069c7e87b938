import { apiClient, path, type RequestOptions } from '../requests/http'
import { newRow, once } from '../requests/outcome'
import type { ChannelMessage, TopMessageInfo } from '../types'
import { isOwn, type CursorList, type CursorPage, type Id, type InChannel } from './common'

/** The `type` of a channel message. */
export const ISLAND_CMT_TYPE = {
  text: 1,
  pic: 2,
  video: 3,
  repost: 4,
  file: 5,
  card: 6,
  redEnvelope: 7,
  system: 1000,
  notice: -1024,
  unknown: 9999,
} as const

type OfMessage = InChannel & { messageId: Id }
/** The mentions of a content without tokens. */
type MentionLists = { mentionTargetsJson?: string; hashtagJson?: string }

/** `ver` is the version of the content; version 4 carries its mentions as tokens, not as lists. */
export const sendChannelMessage = ({
  channelId,
  ver,
  type,
  content,
  tk,
  resourceJson,
  referencedMessageId,
  mentionTargetsJson,
  hashtagJson,
}: InChannel &
  MentionLists & {
    ver?: number
    type: number
    content?: string
    tk?: string
    resourceJson?: string
    referencedMessageId?: Id
  }) =>
  apiClient.post<{ message: ChannelMessage }>(
    path`/island/v${ver || 4}/channels/${channelId}/messages/send`,
    {
      type,
      content,
      tk,
      resourceJson: resourceJson || undefined,
      // Without a message to answer, the callers' records hold 0 or "0".
      referencedMessageId: Number(referencedMessageId) ? referencedMessageId : undefined,
      ...(ver ? undefined : { mentionTargetsJson, hashtagJson }),
    },
    { allowToastCode: [-15014] },
  )
export const editChannelMessage = ({
  channelId,
  messageId,
  ver,
  ...fields
}: OfMessage & MentionLists & { ver?: number; content: string }) =>
  apiClient.post(path`/island/v${ver || 3}/channels/${channelId}/messages/${messageId}/edit`, fields)
export const deleteChannelMessage = ({
  channelId,
  messageId,
  ...fields
}: OfMessage & { reason?: string; noticeChannelId?: Id }) =>
  apiClient.post(path`/island/v3/channels/${channelId}/messages/${messageId}/delete`, fields)

/** Messages around, before or after a given one, which `included` 1 adds. */
export const getChannelMessages = (
  {
    channelId,
    size = 50,
    ...fields
  }: InChannel & { around?: Id; before?: Id; after?: Id; size?: number; included?: 0 | 1 },
  options?: RequestOptions,
) =>
  apiClient.post<{ list: ChannelMessage[] }>(
    path`/island/v3/channels/${channelId}/messages`,
    { ...fields, size },
    options,
  )
/** One message as the service has it now; nothing when it was withdrawn. */
export const getChannelMessage = async ({ channelId, messageId }: OfMessage) =>
  (await getChannelMessages({ channelId, after: messageId, included: 1, size: 1 })).list.find(
    ({ ids }) => ids === String(messageId),
  )
/** Marks the channel as read up to a message. */
export const markChannelMessageRead = ({ channelId, messageId }: OfMessage) =>
  apiClient.post(path`/island/channel/${channelId}/@me/message/read`, { messageId })

export const forwardMessageToChannel = /* @__PURE__ */ once(
  (
    fields: InChannel & {
      content?: string
      syncUserPage?: number
      targetIslandChannelId?: Id
      relatedContent?: string
      relatedImageUrl?: string
      relatedJumpUrl?: string
      relatedType?: number
      sourceIslandId?: Id
    },
  ) =>
    apiClient.post(path`/island/v3/messages/forward/to/channels/${fields.channelId}`, fields, {
      disableToastCode: [-23001],
    }),
  ({ channelId, relatedJumpUrl, relatedContent, relatedType }) =>
    newRow({
      read: async (size) => (await getChannelMessages({ channelId, size })).list.filter(isOwn),
      shown: { relatedJumpUrl, relatedContent, relatedType },
    }),
)

// Pinned messages.
export const getTopMessagesContent = ({ channelId }: InChannel, options?: RequestOptions) =>
  apiClient.post<TopMessageInfo>(path`/island/v4/channels/${channelId}/messages/tops/content`, {}, options)
export const getTopMessages = ({ channelId, size = 10, ...fields }: InChannel & CursorPage) =>
  apiClient.post<CursorList<ChannelMessage>>(path`/island/v4/channels/${channelId}/messages/tops`, {
    ...fields,
    size,
  })
/** Pins or unpins a message. */
export const topChannelMessage = ({ channelId, messageId, pin }: OfMessage & { pin: boolean }) =>
  apiClient.post(
    pin
      ? path`/island/v4/channels/${channelId}/messages/${messageId}/top`
      : path`/island/v4/channels/${channelId}/messages/${messageId}/tops/cancel`,
  )
