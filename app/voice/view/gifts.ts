import { VOICE_ROLE } from '@/core/api'
import { REWARD_TARGET_TYPE, VOICE_PATTERN } from '@/core/constants'
import { openers } from '@/core/popups/openers'
import { store } from '@/core/store'
import type { Channel, VoiceMember } from '@/core/types'
import { toast } from '@/core/utils/feedback'
import type { Room } from './room'

const PLACE = { left: 350, bottom: 70 }
const IN_VOICE_CHANNEL = 3

/** Opens the gift panel for a member, or for whoever speaks. */
export function openGifts({ id: channelId, islandId }: Channel, room: Room, user?: VoiceMember): void {
  void openers.popupGiftsDialog({
    params: {
      targetType: REWARD_TARGET_TYPE.VOICE_MEMBER,
      islandId,
      channelId,
      voiceMemberList: room.members,
      ...(user && { user }),
    },
    ...PLACE,
    reportParams: { type: IN_VOICE_CHANNEL, groupId: islandId, channelId },
  })
}

/** Opens the gift panel, unless nobody is there who could get a gift. */
export function offerGifts(channel: Channel, room: Room): void {
  const { members, pattern } = room
  const isAlone = members.length === 1 && members[0]!.uid === store.state.user.user.uid
  const speaks = ({ micSortStatus, micStatus, canSpeak }: VoiceMember) =>
    pattern === VOICE_PATTERN.MEETING
      ? micSortStatus === VOICE_ROLE.anchorman
      : micStatus === 1 && Boolean(canSpeak)
  if (isAlone) toast('不能为自己赠礼')
  else if (!members.some(speaks)) toast('当前无人说话，请选择用户后赠礼')
  else openGifts(channel, room)
}
