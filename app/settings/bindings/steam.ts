import { bindSteam, getUserInfoByToken } from '@/core/api'
import { openPopup } from '@/core/popup'
import { store } from '@/core/store'

/** Takes the Steam id over that the service has for the user now. */
export async function refreshSteamId(): Promise<void> {
  const { webAuthUser } = await getUserInfoByToken()
  if (webAuthUser?.user) store.commit('SET_STEAMID', webAuthUser.user.steamId ?? '')
}

let underWay: Promise<boolean> | undefined

/**
 * Binds the Steam account that the OpenID answer names, and tells how it went. An answer counts once, however many
 * places have heard it.
 */
export const bindSteamAccount = (answer: Record<string, string>): Promise<boolean> =>
  (underWay ??= bind(answer).finally(() => (underWay = undefined)))

async function bind(answer: Record<string, string>): Promise<boolean> {
  const success = await bindSteam({ openInfoJson: JSON.stringify(answer) }).then(
    () => true,
    () => false,
  )
  void openPopup(() => import('./SteamBindResult.vue'), { success })
  if (success) await refreshSteamId().catch(() => {})
  return success
}
