import { bindSteam, getUserInfoByToken } from '@/core/api'
import { askOutside } from '@/core/outside-accounts/browser-window'
import { OUTSIDE_PAGES } from '@/core/outside-accounts/pages'
import { openPopup } from '@/core/popups/popup'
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
  return showOutcome(success)
}

async function showOutcome(success: boolean): Promise<boolean> {
  void openPopup(() => import('./SteamBindResult.vue'), { success })
  if (success) await refreshSteamId().catch(() => {})
  return success
}

/** In a browser the page to which Steam returns has bound the account already. */
export async function bindSteamByWindow(): Promise<boolean> {
  const { type } = await askOutside(OUTSIDE_PAGES.steamBinding)
  return showOutcome(type === 'STEAM_BIND_SUCCESS')
}
