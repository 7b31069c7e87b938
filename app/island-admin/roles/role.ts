import type { getRoleTemplates } from '@/core/api'
import type { Role } from '@/core/types'

export type RoleTemplate = Awaited<ReturnType<typeof getRoleTemplates>>['list'][number]

/** In Chinese characters; any other character counts as half of one. */
export const MAX_ROLE_TITLE = 16
export const DEFAULT_ROLE_COLOR = '#333333'

export const roleTitleLength = (title: string) =>
  [...title].reduce((length, character) => length + (/[\u4e00-\u9fa5]/.test(character) ? 1 : 0.5), 0)

/** Such a role comes with a subscription, and can neither be given nor deleted by hand. */
export const isForSubscribers = ({ relatedChannelId, relatedSubscriptionPackId }: Partial<Role>) =>
  Boolean(relatedChannelId || relatedSubscriptionPackId)
