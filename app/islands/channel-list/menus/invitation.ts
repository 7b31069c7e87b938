import { CHANNEL_TYPE, WEB_HOST } from '@/core/constants'
import type { Channel, Island } from '@/core/types'

interface Inviter {
  inviteCode: string
  /** The user's own link into the island, if there is one. */
  inviteQRCodeText: string
}

const PAGE_TYPES: number[] = [CHANNEL_TYPE.ARTICLE, CHANNEL_TYPE.RESOURCE]

/** The link by which the user invites into the island, or into one of its channels. */
export function invitationLink(
  { id, gNo }: Pick<Island, 'id' | 'gNo'>,
  { inviteCode, inviteQRCodeText }: Inviter,
  channel?: Pick<Channel, 'id' | 'type'>,
): string {
  if (!channel) return inviteQRCodeText || `${WEB_HOST}/s/${id}`
  const code = inviteCode && `inv=${encodeURIComponent(inviteCode)}`
  if (PAGE_TYPES.includes(channel.type)) return `${WEB_HOST}/s/${id}/${channel.id}${code && `?${code}`}`
  return `${WEB_HOST}/i?gNo=${gNo}&c=${channel.id}${code && `&${code}`}`
}
