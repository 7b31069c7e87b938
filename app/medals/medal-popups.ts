import { openPopup } from '@/core/popups/popup'
import { PoapDetailStatus, type MedalIsland } from './medal'

/** Their promises resolve when the user has done what the popup is for, and stay unsettled when it is closed. */

export const popupCastingDigitalMedal = (options: { islandId: number; title: string }) =>
  openPopup(() => import('./casting/ZuCastingDigitalMedal.vue'), options)

export const popupCastHistory = (options: { islandId: number; title: string }) =>
  openPopup(() => import('./casting/ZuCastHistory.vue'), options)

export const popupAddEligibility = (options: { islandId: number; poapId: number; title: string }) =>
  openPopup(() => import('./eligibility/ZuAddEligibility.vue'), options)

export const popupAirdropAssistant = (options: {
  islandId: number
  /** The voice channel that the user is in. */
  voiceState: { channelId?: number } | null
  poapId: number
  title: string
}) => openPopup(() => import('./ZuAirdropAssistant.vue'), options)

/** Opens only for a medal that can be claimed. */
export async function popupClaimDigitalMedal({
  status,
  ...options
}: {
  island: MedalIsland
  status?: number
  plat: number | string
  poapId: number
  title: string
}): Promise<boolean> {
  if (status !== PoapDetailStatus.CLAIMABLE) return false
  await openPopup(() => import('./claiming/ZuClaimDigitalMedal.vue'), options)
  return true
}
