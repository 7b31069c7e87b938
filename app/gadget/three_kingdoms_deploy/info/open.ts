/** Opens what the game says of something. Empty places of a team have no id, and nothing to say. */
import { openKiPopup } from '../../kit'
import ZuPopupGeneralInfo from './ZuPopupGeneralInfo.vue'
import ZuPopupTacticInfo from './ZuPopupTacticInfo.vue'
import ZuPopupWarBookInfo from './ZuPopupWarBookInfo.vue'

export function openGeneralInfo(generalId?: number): void {
  if (generalId) openKiPopup({ props: { generalId } }, ZuPopupGeneralInfo)
}
export function openTacticInfo(tacticId?: number): void {
  if (tacticId) openKiPopup({ props: { tacticId } }, ZuPopupTacticInfo)
}
export function openWarBookInfo(warBookIds: number[]): void {
  if (warBookIds.length) openKiPopup({ props: { warBookIds } }, ZuPopupWarBookInfo)
}
