import { reactive } from 'vue'
import { DEFAULT_AVATAR_URL } from '@/core/constants'
import type { Flag, MemberFigures, SignedInUser, UserExtInfo, WebAuthUser } from '@/core/types'
import { checkEditorRole, getUserInfoByToken } from '../api/users'
import { bus } from '../bus'
import { TOKEN, UID } from '../constants'

const signedOut = (): SignedInUser => ({ uid: 0, nickName: '未登录', avatarUrl: DEFAULT_AVATAR_URL })

/** Who uses the page; uid 0 for somebody signed out. */
export const user = reactive({
  user: signedOut(),
  isEditor: false as Flag,
  extInfo: {} as Partial<UserExtInfo> & MemberFigures,
})

/** Who is signed in, known before the record has come; 0 for nobody. */
export const ownUid = (): number => user.user.uid || Number(localStorage.getItem(UID)) || 0

/** Signs out this page alone: the session belongs to whatever shows it. */
export const LOGOUT = (): void =>
  void Object.assign(user, { user: signedOut(), isEditor: false, extInfo: { uncheckedMediaCount: 0 } })

/** Whether the cloud album takes in the user's pictures. */
export const UPDATE_SYNC_T = (isSyncT: Flag): void => void (user.extInfo.isSyncT = isSyncT)

export async function GET_EDITOR_AUTH(): Promise<void> {
  user.isEditor = (await checkEditorRole()).status
}

export function LOGIN_SUCCESS({ webAuthUser }: { webAuthUser?: WebAuthUser }): void {
  if (!webAuthUser) return
  const { user: record, token, extInfo = {} } = webAuthUser
  Object.assign(user, { user: record, extInfo })
  // The client reads these too: a gap here would sign it out.
  if (token) localStorage.setItem(TOKEN, token)
  if (record.uid) localStorage.setItem(UID, String(record.uid))
  localStorage.setItem('user', JSON.stringify({ ...record, mobile: undefined }))
  localStorage.setItem('ext_info', JSON.stringify(extInfo))
  GET_EDITOR_AUTH().catch(() => {})
  bus.$emit('LOGIN_SUCCESS')
}

/** Loads the user again. Only the service's word that the session is over changes who that is; a failure doesn't. */
export async function UPDATE_USER_INFO_BY_TOKEN(): Promise<void> {
  const token = localStorage.getItem(TOKEN)
  if (!token || !localStorage.getItem(UID)) return
  const reply = await getUserInfoByToken().catch(() => 'failed' as const)
  if (reply === 'failed' || token !== localStorage.getItem(TOKEN)) return
  if (reply?.webAuthUser) LOGIN_SUCCESS(reply)
  else LOGOUT()
}
