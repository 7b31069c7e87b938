import { computed, reactive } from 'vue'
import type { Id } from '@/core/types'
import { useGo } from '../runtime/island'
import { PAY_TYPE } from '../runtime/mall-constants'
import { common, GET_COMMON_ISLAND_INFO } from '../runtime/store'
import { useViewLoad } from '../runtime/view'
import { viewerIn } from '../runtime/viewer'
import { getMallBasicInfo, type MallInfo } from './api'
import { mayManage } from './rights'

const kept = reactive(new Map<string, MallInfo>())
let newest = 0

/** Gives an island's mall with the user's balances; what is kept unless `refresh` is set. */
export async function GET_BASIC_INFO({
  islandId,
  refresh = false,
}: {
  islandId?: Id
  refresh?: boolean
}): Promise<MallInfo | null> {
  if (!islandId) return null
  const key = String(islandId)
  const known = kept.get(key)
  if (known && !refresh) return known
  const own = ++newest
  const info = await getMallBasicInfo({ islandId })
  // A late reply tells of the balance before the last purchase.
  if (own === newest || !kept.has(key)) kept.set(key, info)
  return info
}

/**
 * The mall of the view's address. All views share what is known of it and of the user's membership, and each asks for
 * both anew when it shows: a role that was just bought opens its goods.
 */
export function useMall() {
  const place = useGo()
  const { state, reload } = useViewLoad(({ islandId }) =>
    Promise.all([
      GET_BASIC_INFO({ islandId, refresh: true }),
      GET_COMMON_ISLAND_INFO({ islandId, refresh: true }),
    ]),
  )
  const islandInfo = computed(() =>
    String(common.islandInfo.island.id) === place.islandId.value ? common.islandInfo : undefined,
  )
  return {
    ...place,
    basicInfo: computed(() => kept.get(place.islandId.value)),
    islandInfo,
    isManage: computed(() => mayManage(viewerIn(islandInfo.value))),
    state,
    reload,
  }
}

/** What prices are counted in; nothing until the island's word for it is known. */
export const coinName = (payType: number = PAY_TYPE.money, basicInfo?: MallInfo): string =>
  basicInfo ? (payType === PAY_TYPE.currency ? basicInfo.pointName : '铃钱') : ''

/** Where members see their points, and how to get more; managers switch them on at `open`. */
export const openCurrency = (islandId: string, view: 'user-home' | 'open' = 'user-home'): void =>
  location.assign(`./currency.html#/${view}?islandId=${encodeURIComponent(islandId)}`)
