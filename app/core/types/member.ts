import type { UserBrief } from './user'

export interface Role {
  id: number
  title: string
  color?: string
  fancyColor?: string
  permission?: string
}

/** A user's membership of an island. */
export interface IslandMember extends UserBrief {
  islandId?: number
  roles?: Role[]
  color?: string
  fancyColor?: string
}
