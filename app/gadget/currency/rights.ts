import type { PointsConfig } from '@/core/types'
import { isAdmin, type Viewer } from '../runtime/viewer'

/** Whether somebody sees how many points others have. */
export const seesRanking = (viewer: Viewer, config?: Pick<PointsConfig, 'attr'> | null): boolean =>
  Boolean(config?.attr.enabledPublicView) || isAdmin(viewer)
