import { useCursorList } from '@/core/requests'
import type { Flag, Id } from '@/core/types'
import { apiRequest } from '../runtime/requests'

declare module '../runtime/bus' {
  interface PageEvents {
    /** A collectible was liked in its own view, or no longer: the list behind it follows. */
    NFT_LIKED: [nftId: string, like: boolean]
  }
}

/** A platform that issues collectibles. */
export interface NftPlatform {
  id: number
  /** By which requests name it. */
  name: string
  displayName: string
}

/** A project of a platform; an island's wall shows some of them. */
export interface NftProjectItem {
  id: number
  name: string
  cover: string
  issuer: string
  /** Whether it is on this island's wall. */
  own?: Flag
}

/** Whether a project belongs on the wall. */
export interface ProjectRelation {
  id: number
  relate: boolean
}

export const HOLDER = {
  /** A member of this island, who is shown. */
  MEMBER: 1,
  NOT_JOINED: 2,
  HIDDEN: 3,
} as const

export interface NftOwner {
  status: number
  /** Only with the details of a collectible. */
  userId?: number
  avatar?: string
  nickName?: string
  /** Whether the viewer likes the collectible. */
  like?: Flag
}

interface Collectible {
  /** Its number within the project. */
  no: number | string
  name: string
  likeCount: number
  owner: NftOwner
}
export interface NftListItem extends Collectible {
  nftId: number
  image: string
}
export interface NftDetail extends Collectible {
  imgUrl: string
  /** Its page at the platform. */
  source?: string
}

export interface NftPropertyValue {
  id: number
  name: string
  /** The share of the project's collectibles that have it, in millionths of a percent. */
  rarity: number
}
export interface NftProperty {
  id: number
  name: string
  count?: number
  /** All values; of a single collectible its own one. */
  subs?: NftPropertyValue[] | null
}

export interface NftLikeEntry {
  id: number
  userId: number
  nickName: string
  imgUrl: string
  createTime: number
}

export interface NftSearch {
  name: string
  /** Holder states and values of properties, the ones chosen last first. */
  states: number[]
  properties: number[]
  sort: number
}

type InIsland = { islandId?: Id }
type OfNft = InIsland & { nftId?: Id }
type Items<T> = { items: T[] }
const ITEMS = { needs: { items: [] as [] } }
type ByLastId = { lastId: number; size: number }

export const getNftInfo = (fields: OfNft) =>
  apiRequest.post<NftDetail>('/island/v1/nft/info', fields, { needs: { owner: {} } })
export const listNftPlatforms = ({ wall = 1, ...fields }: InIsland & { wall?: number }) =>
  apiRequest.post<{ plats?: NftPlatform[] | null }>('/chain/nft/plats', { ...fields, wall })
/** With `nftId` those of one collectible, otherwise those of a project. */
export const listNftProperties = (fields: OfNft & { projectId?: Id }) =>
  apiRequest.post<Items<NftProperty>>('/island/v1/nft/properties', fields, ITEMS)
export const likeNft = (fields: OfNft & { unlike: boolean }) => apiRequest.post('/island/v1/nft/like', fields)
export const listNftLikes = (fields: OfNft & ByLastId) =>
  apiRequest.post<Items<NftLikeEntry>>('/island/v1/nft/like/list', fields, ITEMS)
/** Without a platform's key those of all platforms. */
export const listNftProjects = ({
  plat,
  ...fields
}: InIsland & ByLastId & { plat: string; related?: number }) =>
  apiRequest.post<Items<NftProjectItem>>(
    '/island/v1/nft/project/list',
    { ...fields, plat: plat || undefined },
    ITEMS,
  )
export const searchNfts = ({
  states,
  properties,
  ...fields
}: NftSearch & InIsland & { projectId?: Id; pn: number; ps: number }) =>
  apiRequest.post<Items<NftListItem> & { nftProject?: { count?: number; ownedCount?: number } | null }>(
    '/island/v1/nft/search',
    { ...fields, states: JSON.stringify(states), properties: JSON.stringify(properties) },
    ITEMS,
  )
/** `reset` takes all other projects off the wall. */
export const relateNftProjects = ({
  projects,
  ...fields
}: InIsland & { projects: ProjectRelation[]; reset: boolean }) =>
  apiRequest.post('/island/v1/nft/project/relate', { ...fields, projects: JSON.stringify(projects) })

const SYNCHRONISED = 2
/** Whether the wall has what was last asked of it for these projects. */
export async function areNftProjectsReady({ ids, ...fields }: InIsland & { ids: number[] }) {
  const states = await apiRequest.post<Record<string, { state: number }> | null>(
    '/island/v1/nft/project/relate/state',
    { ...fields, projects: JSON.stringify(ids) },
  )
  return Object.values(states ?? {}).every(({ state }) => state === SYNCHRONISED)
}

/** A list that goes on after the id of its last entry, until a page has none. */
export const useListById = <T extends { id: number }>(load: (lastId: number) => Promise<Items<T>>) =>
  useCursorList<T>(async (context) => {
    const { items } = await load(Number(context) || 0)
    return { list: items, hasMore: items.length > 0, context: String(items.at(-1)?.id ?? '') }
  })

const PERCENT = 1_000_000
export const rarityText = ({ rarity }: NftPropertyValue): string => `${rarity / PERCENT}%`
export const isRare = ({ rarity }: NftPropertyValue): boolean => rarity < PERCENT
