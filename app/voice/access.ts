import { getChannelDetail } from '@/core/api'
import { showBindingMobile } from '@/core/sign-in/mobile-guard'
import { openers } from '@/core/popups/openers'
import { authPermission, type PermissionValue } from '@/core/permission'
import { useRequest } from '@/core/requests'
import type { Channel } from '@/core/types'
import { toast } from '@/core/utils/feedback'

const SAVED_PASSWORD = 'voiceChannelPassword'

/** A page that leads to a channel can leave the channel's password for one use. */
function takeSavedPassword(): string | null {
  const password = sessionStorage.getItem(SAVED_PASSWORD)
  sessionStorage.removeItem(SAVED_PASSWORD)
  return password
}

export interface Access {
  permission: PermissionValue
  /** Empty where none is needed. */
  password: string
}

/** Whether the user may join, with the password if the channel asks for one. A missing detail is fetched. */
export async function accessTo(
  channelId: number,
  permission?: PermissionValue,
  hasPassword?: boolean | number,
): Promise<Access | undefined> {
  if (!permission || hasPassword === undefined) {
    let channel: Channel | undefined
    const read = async () => (channel = (await getChannelDetail({ channelId })).channel)
    if (!(await useRequest().run(read)) || !channel) return undefined
    permission ||= channel.permission ?? ''
    hasPassword ??= channel.hasPassword
  }
  const { CONNECT, VIEW_CHANNEL } = authPermission
  // Who can't see a channel is not to listen there either.
  if (!CONNECT(permission) || !VIEW_CHANNEL(permission)) return void toast('暂无权限')
  if (showBindingMobile()) return undefined
  if (!hasPassword || authPermission.EDIT_CHANNELS(permission)) return { permission, password: '' }
  const password = takeSavedPassword() || (await openers.popupInputPassword({ canEmpty: false }))
  return password ? { permission, password } : undefined
}
