import type { PermissionValue } from '@/core/permission'
import { authPermission } from './permission'
import { user } from './store'

/** Whoever looks at a page. */
export interface Viewer {
  /** 0 for somebody signed out. */
  uid: number
  /** What the island lets them do, once that is known. */
  permission?: PermissionValue
}

export const viewerIn = (island?: { permission?: PermissionValue } | null): Viewer => ({
  uid: user.user.uid,
  permission: island?.permission,
})

export const isAdmin = ({ permission }: Viewer): boolean => authPermission.checkAdmin(permission)
/** Whether a record, such as a vote or an island, is the viewer's. */
export const isOwn = ({ uid }: Viewer, record: { uid?: number } | undefined): boolean =>
  Boolean(uid) && record?.uid === uid
