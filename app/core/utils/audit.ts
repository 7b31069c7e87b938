import type { Island } from '../types'

interface Owned {
  uid?: number
}

interface AuditKeys {
  uidKey?: string
  originKey?: string
  auditKey?: string
  /** A flag of the record that, when set, always shows the approved value. */
  groupKey?: string
}

export const firstUpperCase = (text: string) => text.slice(0, 1).toUpperCase() + text.slice(1)

const auditKeyOf = (field: string) => `audit${firstUpperCase(field)}`

/** A value that is still under review, for the owner of the record; the approved value for everybody else. */
export function getAuditValueByUid(
  record: object,
  myUid: number,
  { uidKey = 'uid', originKey = 'avatarUrl', auditKey = 'auditAvatarUrl', groupKey = '' }: AuditKeys = {},
): unknown {
  const fields = record as Record<string, unknown>
  const isOwner = Boolean(fields[uidKey]) && fields[uidKey] === myUid
  const showsAudit = isOwner && fields[auditKey] && !(groupKey && fields[groupKey])
  return showsAudit ? fields[auditKey] : fields[originKey]
}

/** The same for a field by its name. An island nickname always shows unchanged. */
export const getAuditValueByUidByStr = <T extends Owned, K extends keyof T & string>(
  field: K,
  record: T,
  myUid: number,
) =>
  getAuditValueByUid(record, myUid, {
    originKey: field,
    auditKey: auditKeyOf(field),
    groupKey: field === 'nickName' ? 'useGroupNickName' : '',
  }) as T[K]

export const getAuditAvatarUrl = <T extends Owned & { avatarUrl?: string }>(record: T, myUid: number) =>
  getAuditValueByUidByStr('avatarUrl', record, myUid)

export const getAuditNickName = <T extends Owned & { nickName?: string }>(record: T, myUid: number) =>
  getAuditValueByUidByStr('nickName', record, myUid)

/** A value under review, if there is one, for any viewer. */
export function getAuditValue<T extends object, K extends keyof T & string>(record: T, field: K): T[K] {
  return ((record as Record<string, unknown>)[auditKeyOf(field)] || record[field]) as T[K]
}

/** A copy of the island with its values under review. */
export const getAuditIslandData = <T extends Partial<Island>>(island: T): T => ({
  ...island,
  title: getAuditValue(island, 'title'),
  description: getAuditValue(island, 'description'),
  coverUrl: getAuditValue(island, 'coverUrl'),
  bannerUrl: getAuditValue(island, 'bannerUrl'),
})

interface AuditedUser extends Owned {
  nickName?: string
  sign?: string
  desc?: string
  avatarUrl?: string
}

/** A copy of the user with the values under review, if it is the viewer's own record. */
export const getAuditUserData = <T extends AuditedUser>(user: T, myUid: number): T => ({
  ...user,
  nickName: getAuditNickName(user, myUid),
  sign: getAuditValueByUidByStr('sign', user, myUid),
  desc: getAuditValueByUidByStr('desc', user, myUid),
  avatarUrl: getAuditAvatarUrl(user, myUid),
})
