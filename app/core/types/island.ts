/** A community as the service returns it. */
export interface Island {
  islandId: number
  title: string
  description?: string
  coverUrl?: string
  bannerUrl?: string
  ownerUid?: number
  /** Group number by which people join. */
  groupNumber?: number | string
  joinAuth?: number
  viewAuth?: number
  defaultChannelId?: number
  systemChannelId?: number
  /** Lower-case hexadecimal permission value. */
  permission?: string
  memberCount?: number
  isMember?: boolean
}
