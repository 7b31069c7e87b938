import type { Poap, PoapDetail } from '@/core/api'
import { getImgThumbnail } from '@/core/utils/images'
import { fromHundredths } from '@/core/utils/money'

/** What a medal of the wall is to the viewer. */
export const PoapListStatus = { HELD: 0, WORN: 1, CLAIMABLE: 2, NONE: 3 } as const

/** The same in the detail, where 1 means something else. */
export const PoapDetailStatus = {
  HELD: 0,
  ALL_CLAIMED: 1,
  CLAIMABLE: 2,
  NOT_ELIGIBLE: 3,
  CLAIMED: 4,
} as const

export type MedalIsland = { id: number; title: string; coverUrl?: string }
export const islandOf = ({ islandId, islandName = '', coverUrl }: PoapDetail): MedalIsland => ({
  id: islandId,
  title: islandName,
  coverUrl,
})

/** A medal's picture, which may move, no larger than needed. */
export const sized = (url: string, side: number) => getImgThumbnail(url, `/resize,m_lfit,h_${side},w_${side}`)
export const blurred = ({ imageUrl }: Pick<Poap, 'imageUrl'>) =>
  `${sized(imageUrl, 300)}/format,jpeg/blur,r_50,s_50`

/** "0x12ab.....90ef" */
export const shortAddress = (address = '') => `${address.slice(0, 6)}.....${address.slice(-4)}`

/** What casting costs; a yuan is ten bells. The price is in hundredths of a yuan. */
export const feeText = (price: number, count: number) =>
  `${fromHundredths(price * count * 10)}铃钱（${fromHundredths(price * count)}元）`
