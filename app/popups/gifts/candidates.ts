import { VOICE_ROLE } from '@/core/api'
import { VOICE_PATTERN } from '@/core/constants'
import type { VoiceMember } from '@/core/types'

export const MAX_RECEIVERS = 20

/** Which members of a voice channel can be given a gift: those who speak, or the one that the user chose. */
export function giftCandidates(
  members: VoiceMember[],
  { pattern, uid, chosen }: { pattern: number; uid: number; chosen?: VoiceMember },
): VoiceMember[] {
  if (chosen) return [chosen]
  const speaks = ({ canSpeak, micSortStatus, micStatus }: VoiceMember) =>
    pattern === VOICE_PATTERN.MEETING
      ? micSortStatus === VOICE_ROLE.anchorman
      : Boolean(canSpeak) && micStatus !== 0
  return members.filter((member) => member.uid !== uid && speaks(member)).slice(0, MAX_RECEIVERS)
}
