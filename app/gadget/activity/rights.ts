import { isAdmin, isOwn, type Viewer } from '../runtime/viewer'
import type { Activity } from './api'

/** What somebody may do with an island's activities, or with one of them. */
export function activityRights(viewer: Viewer, activity?: Pick<Activity, 'uid'>) {
  const isManager = isAdmin(viewer)
  return {
    /** Creates activities, changes and deletes them. */
    mayManage: isManager,
    seesJoiners: isManager || isOwn(viewer, activity),
    /** Reads what people have answered who enrolled. */
    seesAnswers: isManager,
  }
}
