import { moveAllVoiceUsers, moveVoiceUser } from '@/core/api'
import { useBus } from '@/core/bus'
import type { Channel } from '@/core/types'
import { toast } from '@/core/utils/feedback'
import type { Column } from '../column'
import { tellFailure } from '../failure'
import { isFull } from '../groups'
import { findMember, moveBack, sendOver } from '../live-items/voice-members'

interface Move {
  userId: number
  channelId: number
  toChannelId: number
}

/** Moves members between voice channels: the service asks their clients, which then follow. */
export function useVoiceMoves({ route, findChannel }: Column) {
  /** Gives whether the service has asked the member's client. */
  async function doMoveVoiceMember(move: Move): Promise<boolean> {
    try {
      await moveVoiceUser({ islandId: route.islandId, ...move })
      return true
    } catch (error) {
      tellFailure(error, '移动')
      return false
    }
  }

  function hasRoom(target: Channel): boolean {
    if (isFull(target)) toast(`移动失败，${target.title}已满`)
    return !isFull(target)
  }

  /** A dropped member shows in its new channel at once, and goes back when it can't be moved. */
  async function dropMember(move: Move) {
    const { userId, channelId, toChannelId } = move
    const [source, target] = [findChannel(channelId), findChannel(toChannelId)]
    if (!source || !target || source === target || !findMember(source, userId) || !hasRoom(target)) return
    sendOver(source, target, userId)
    if (await doMoveVoiceMember(move)) return
    const asked = findChannel(toChannelId)
    if (asked) moveBack(asked, userId, findChannel)
  }

  async function moveEverybody(source: Channel, target: Channel) {
    const sum = () => (source.voiceMemberCount ?? 0) + (target.voiceMemberCount ?? 0)
    if (target.voiceLimit && sum() > target.voiceLimit) return toast('移入人数超出目标频道的最大限制')
    try {
      const { islandId } = route
      await moveAllVoiceUsers({ islandId, fromChannelId: source.id, toChannelId: target.id })
    } catch (error) {
      return tellFailure(error, '移动')
    }
    // Some may have followed before the reply came.
    target.voiceMemberCount = sum()
    source.voiceMemberCount = 0
    target.voiceMemberList = [...(target.voiceMemberList ?? []), ...(source.voiceMemberList ?? [])]
    source.voiceMemberList = []
  }

  useBus('MOVE_VOICE_MEMBER', async ({ islandId, moveChannel, ...move }) => {
    const [source, target] = [findChannel(move.channelId), findChannel(move.toChannelId)]
    if (islandId !== route.islandId || !source || !target) return
    if (moveChannel) return moveEverybody(source, target)
    const { userId } = move
    if (!findMember(source, userId) || !hasRoom(target) || !(await doMoveVoiceMember(move))) return
    // If the live items that confirm the move came before the reply, this changes nothing.
    sendOver(findChannel(move.channelId) ?? source, findChannel(move.toChannelId) ?? target, userId)
  })

  return { dropMember }
}
