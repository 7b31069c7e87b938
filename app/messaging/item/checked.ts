import type { ChannelMessage, ResourceInfo } from '@/core/types'
import { isObject } from '@/core/utils/values'

/** Gives a field's value if it can be one, and nothing for any other. */
type Check = (value: unknown) => unknown
type Checks<T> = Partial<Record<keyof T, Check>>

const text: Check = (value) =>
  typeof value === 'number' ? String(value) : typeof value === 'string' ? value : undefined
const amount: Check = (value) => (/^\d+(?:\.\d+)?$/.test(String(value)) ? Number(value) : undefined)
const records: Check = (value) => (Array.isArray(value) ? value.filter(isObject) : undefined)

const RESOURCE: Checks<ResourceInfo> = {
  resourceUrl: text,
  coverUrl: text,
  fileName: text,
  width: amount,
  height: amount,
  size: amount,
}

const MESSAGE: Checks<ChannelMessage> = {
  ids: text,
  createTime: amount,
  nickName: text,
  auditNickName: text,
  avatarUrl: text,
  auditAvatarUrl: text,
  content: (value) => text(value) ?? '',
  mentionTargetsJson: text,
  hashtagJson: text,
  mentionUsers: records,
  mentionRoles: records,
  mentionChannels: records,
  resourceJson: text,
  relatedContent: text,
  relatedImageUrl: text,
  relatedJumpUrl: text,
  relatedSource: text,
  relatedIconUrl: text,
  jumpUrl: text,
  giftCountList: records,
  cmtReaction: (value) => (isObject(value) ? { reactionList: records(value.reactionList) } : undefined),
  referencedMessage: (value) =>
    isObject(value) ? checkedMessage({ ...value, referencedMessage: null }) : undefined,
}

function checked<T extends object>(record: T, checks: Checks<T>): T {
  const values = record as Record<string, unknown>
  const fields = Object.entries(checks as Record<string, Check>)
    .filter(([name]) => values[name] != null)
    .map(([name, check]) => [name, check(values[name])])
  return { ...record, ...Object.fromEntries(fields) }
}

/** Who sends a message writes most of its record, so each field is looked at once, before anything relies on it. */
export const checkedMessage = <T extends Partial<ChannelMessage>>(message: T): T =>
  checked<Partial<ChannelMessage>>(message, MESSAGE) as T

export const checkedResource = (resource: unknown): ResourceInfo =>
  isObject(resource) ? checked<ResourceInfo>(resource, RESOURCE) : {}
