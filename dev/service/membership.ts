import type { Publisher } from './broker'
import { ITEM, MIC_QUEUE } from './codes'
import { isOnline, memberRecord, voiceItem } from './records'
import type { Channel, Island, Member, VoicePresence } from './types'
import type { World } from './world'

/** Puts the user into a voice channel, and out of the one before. */
export function enterVoice(
  world: World,
  publish: Publisher,
  { island, channel }: { island: Island; channel: Channel },
  { uid, micStatus }: Pick<VoicePresence, 'uid' | 'micStatus'>,
) {
  if (world.voiceOf(uid)?.channel !== channel) leaveVoice(world, publish, uid)
  const presence: VoicePresence = {
    uid,
    micStatus,
    spkStatus: 1,
    micSortStatus: MIC_QUEUE.audience,
    lastUpdateTime: Date.now(),
  }
  channel.voice = [presence, ...channel.voice.filter((one) => one.uid !== uid)]
  publish.island(island, ITEM.joinVoice, voiceItem(world, island, channel, presence), uid)
  return presence
}

/** Takes the user out of the voice channel that the user is in; `more` says why, if there is something to say. */
export function leaveVoice(world: World, publish: Publisher, uid: number, more: { fromKick?: 1 } = {}) {
  const voice = world.voiceOf(uid)
  if (!voice) return
  const { island, channel, presence } = voice
  channel.voice = channel.voice.filter((one) => one !== presence)
  publish.island(island, ITEM.quitVoice, { ...voiceItem(world, island, channel, presence), ...more }, uid)
}

/** Ends a membership, whether the member leaves or is sent away. */
export function removeMember(world: World, publish: Publisher, island: Island, uid: number) {
  const account = world.accounts.get(uid)
  if (world.voiceOf(uid)?.island === island) leaveVoice(world, publish, uid)
  if (!island.members.delete(uid)) return
  const quit = {
    islandId: island.id,
    uid,
    bot: Number(account?.bot ?? false),
    userOnlineState: Number(account ? isOnline(account) : false),
  }
  publish.island(island, ITEM.memberQuit, quit, uid)
}

/** Gives or takes a role, for good or for some seconds, and tells everybody. */
export function setRole(
  world: World,
  publish: Publisher,
  island: Island,
  member: Member,
  { roleId, holds, seconds = -1 }: { roleId: number; holds: boolean; seconds?: number },
) {
  const { uid } = member
  member.roleIds = member.roleIds.filter((id) => id !== roleId).concat(holds ? roleId : [])
  member.roleEnds ??= new Map()
  if (seconds > 0) member.roleEnds.set(roleId, Date.now() + seconds * 1000)
  else member.roleEnds.delete(roleId)
  publishMember(world, publish, island, uid)
  publish.user(uid, ITEM.userPermission, { id: island.id, islandId: island.id, uid })
}

/** Tells everybody what is new about a member: the nickname, its colour or the roles. */
export function publishMember(world: World, publish: Publisher, island: Island, uid: number) {
  const member = memberRecord(world, island, uid)
  publish.island(island, ITEM.memberUpdate, { islandId: island.id, uid, member })
}
