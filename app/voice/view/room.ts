import { handleItem, ISLAND_MQTT_SUB_TYPE as type, VOICE_ROLE } from '@/core/api'
import { DEFAULT_AVATAR_URL, VOICE_PATTERN } from '@/core/constants'
import type { ItemHandlers, MqttMessage, UserBrief, VoiceItem, VoiceMember } from '@/core/types'

/** The members of a voice channel as its view shows them. */
export interface Room {
  members: VoiceMember[]
  count: number
  raisedHands: number
  /** A `VOICE_PATTERN`. */
  readonly pattern: number
}

const isSpeaker = ({ canSpeak, micStatus }: VoiceMember) => Boolean(canSpeak) && micStatus === 1

export const findMember = ({ members }: Room, uid?: number) => members.find((member) => member.uid === uid)

/** Puts a member behind the open microphones, or to the end. `beside` is the place where all microphones are open. */
function insert({ members, pattern }: Room, member: VoiceMember, beside: 'first' | 'last'): void {
  const isInFront = pattern !== VOICE_PATTERN.MEETING && isSpeaker(member)
  const index = isInFront ? members.findIndex((other) => !isSpeaker(other)) : -1
  if (index >= 0) members.splice(index, 0, member)
  else if (isInFront && beside === 'first') members.unshift(member)
  else members.push(member)
}

function takeOut({ members }: Room, uid: number): VoiceMember | undefined {
  const index = members.findIndex((member) => member.uid === uid)
  return index < 0 ? undefined : members.splice(index, 1)[0]
}

function countHands(room: Room, { applyMicNum }: VoiceItem): void {
  if (applyMicNum !== undefined) room.raisedHands = applyMicNum
}

function takeIn(room: Room, item: VoiceItem): void {
  countHands(room, item)
  const known = findMember(room, item.uid)
  if (known && !known.loading && !known.unKnownUser) return
  room.count++
  if (known?.loading) {
    const { canSpeak, micSortStatus } = item
    Object.assign(known, { loading: false, canSpeak, micSortStatus })
  } else {
    takeOut(room, item.uid)
    insert(room, { ...item }, 'first')
  }
}

function letGo(room: Room, item: VoiceItem): void {
  countHands(room, item)
  const member = takeOut(room, item.uid)
  if (member && !member.unKnownUser) room.count = Math.max(0, room.count - 1)
}

function switchMic(room: Room, { uid, canSpeak, micStatus }: VoiceItem): void {
  const member = findMember(room, uid)
  if (!member) return
  member.micStatus = micStatus
  if (room.pattern === VOICE_PATTERN.MEETING) return
  if (canSpeak !== undefined) member.canSpeak = canSpeak
  takeOut(room, uid)
  insert(room, member, 'last')
}

const comparedTimes = ({ lastUpdateTime: one }: VoiceMember, { lastUpdateTime: other }: VoiceMember) =>
  one && other ? one - other : 0

/** Speakers come first, then the raised hands, then the audience; among equals who came there earlier. */
function moveInQueue(room: Room, item: VoiceItem): void {
  countHands(room, item)
  const { micSortStatus, lastUpdateTime } = item
  const member = findMember(room, item.uid)
  if (member) Object.assign(member, { micSortStatus, lastUpdateTime })
  room.members.sort(
    (one, other) => (other.micSortStatus ?? 0) - (one.micSortStatus ?? 0) || comparedTimes(one, other),
  )
}

/** Takes the fields of a live item over that concern the member alone. */
const update =
  (fields: (item: VoiceItem) => Partial<VoiceMember>) =>
  (room: Room, item: VoiceItem): void => {
    const member = findMember(room, item.uid)
    if (member) Object.assign(member, fields(item))
  }

const changes: ItemHandlers<[Room]> = {
  [type.join_voice_channel]: takeIn,
  [type.quit_voice_channel]: letGo,
  [type.switch_mic_status]: switchMic,
  [type.switch_speak_status]: update(({ spkStatus }) => ({ spkStatus })),
  [type.voice_down_mic]: moveInQueue,
  [type.voice_up_mic]: moveInQueue,
  [type.voice_hands_up]: moveInQueue,
  [type.voice_user_can_speak]: update(({ type: isForbidden }) => ({ canSpeak: isForbidden !== 1 })),
  [type.voice_user_mic_invalid]: update(({ micInvalid }) => ({ micInvalid })),
}

/** Lets the room follow a live item of its channel. */
export const follow = (room: Room, item: MqttMessage): void => void handleItem(changes, item, room)

/** Somebody who is heard before the channel lists them stands in front, but doesn't count yet. */
export function welcomeUnknown(room: Room, uid: number, profile?: UserBrief): void {
  if (findMember(room, uid)) return
  room.members.unshift({
    uid,
    nickName: profile?.nickName ?? '未知用户',
    avatarUrl: profile?.avatarUrl ?? DEFAULT_AVATAR_URL,
    canSpeak: true,
    micSortStatus: VOICE_ROLE.anchorman,
    micStatus: 1,
    spkStatus: 1,
    unKnownUser: true,
  })
}

/** The names under which a preview introduces the channel. */
export const firstNames = (members: VoiceMember[]): string =>
  members
    .slice(0, 3)
    .map(({ auditNickName, nickName }) => auditNickName || nickName)
    .filter(Boolean)
    .join('、')
