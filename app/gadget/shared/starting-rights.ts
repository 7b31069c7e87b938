import type { Flag } from '@/core/types'
import { isAdmin, type Viewer } from '../runtime/viewer'

/** What somebody may do on a page on which people start things. */
export const startingRights = (
  viewer: Viewer,
  {
    answer,
    trustsAdmins,
  }: {
    /** What the service says of them; nothing while it is asked, `failed` when it can't say. */
    answer?: { hasPermission: Flag } | 'failed'
    trustsAdmins: boolean
  },
) => ({
  mayStart: answer === 'failed' ? trustsAdmins && isAdmin(viewer) : Boolean(answer?.hasPermission),
  /** Chooses who else may start something. */
  maySet: isAdmin(viewer),
})
