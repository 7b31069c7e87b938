import { CHANNEL_TYPE, IS_TEST } from '@/core/constants'
import { isGadget, type Entry } from './groups'

/** A voice channel lists at most so many members, with a link to the others. */
export const configVoiceMember = { maxCount: IS_TEST ? 5 : 30 }

// In pixels, as the styles have them.
const ROW = 33
const MEMBER = 30
const MORE_MEMBERS = 28

/** The height of a row with its margin: voice channels are as high as they have members. */
export function heightOf(entry: Entry, isFolded = false): number {
  if (isGadget(entry) || entry.type !== CHANNEL_TYPE.VOICE || isFolded) return ROW
  const { voiceMemberList = [], voiceMemberCount = 0 } = entry
  const { maxCount } = configVoiceMember
  const members = Math.min(voiceMemberList.length, maxCount) * MEMBER
  return ROW + members + (voiceMemberCount > maxCount ? MORE_MEMBERS : 0)
}
