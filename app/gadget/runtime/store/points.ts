import { computed, reactive, type ComputedRef } from 'vue'
import { untilAnswered } from '@/core/requests/outcome'
import type { Id, PointsBase, PointsConfig } from '@/core/types'
import { getPointsBaseInfo } from '../api/points'

/** The settings and pools of the islands that this page has shown. */
const kept = reactive(new Map<string, PointsBase>())

/** Gives an island's settings and pool; what is kept unless `refresh` is set. */
export async function GET_POINTS_BASEINFO({
  islandId,
  refresh = false,
}: {
  islandId?: Id
  refresh?: boolean
}): Promise<PointsBase | null> {
  if (!islandId) return null
  const known = kept.get(String(islandId))
  if (known?.pointsConfig && known.pointsInfo && !refresh) return known
  kept.set(String(islandId), await getPointsBaseInfo({ islandId }))
  return kept.get(String(islandId)) ?? null
}

/** Has `usePoints` know an island, for views that show without it: asks until the service answers. */
export const LOAD_POINTS = (islandId?: Id): void =>
  void untilAnswered(() => GET_POINTS_BASEINFO({ islandId })).catch(() => {})

/** The service's reply to a change. */
export function SET_POINTS_CONFIG(islandId: Id, pointsConfig: PointsConfig): void {
  const { pointsInfo = null } = kept.get(String(islandId)) ?? {}
  kept.set(String(islandId), { pointsConfig, pointsInfo })
}

/** What is known of an island; it follows every change. */
export const usePoints = (islandId: () => Id | undefined): ComputedRef<PointsBase> =>
  computed(() => kept.get(String(islandId())) ?? { pointsConfig: null, pointsInfo: null })
