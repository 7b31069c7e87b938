import { authPermission as shared, type PermissionValue } from '@/core/permission'

export { EDIT_CHANNELS, MANAGE_CHANNELS, MANAGE_POINTS, MENTION } from '@/core/permission'

/** What a permission value grants, and how it changes. */
export const authPermission = {
  ...shared,
  /** Every right by name that the role pages show. */
  getAllAuth(value: PermissionValue | undefined, strict = false) {
    const { APPLY_MIC: _, ...shown } = shared.getAllAuth(value, strict)
    return shown
  },
}
