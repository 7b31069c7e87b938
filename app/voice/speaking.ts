import { OVERLAY_ACTION } from '@contract/host-codes'
import { reportTowerUserSpeak } from '@/core/api'
import { host } from '@/core/host'
import { store } from '@/core/store'
import { createLevelSmoother } from './levels'
import type { VolumeReport } from './rtc-client'

const METER_STEPS = 14

const { voice, user } = store.state

/** Passes on who speaks now: to the store, and to the service and the overlay if they want it. */
export function tellSpeakers(speakers: number[]): void {
  store.commit('SET_SPEAKERS', speakers)
  const { voiceState, towerChannelId, islandId, openOverlay } = voice
  if (!voiceState) return
  const { channelId } = voiceState
  if (towerChannelId) {
    const speakJsonArray = JSON.stringify(speakers)
    const report = { speakJsonArray, voiceChannelId: channelId, islandId, towerChannelId }
    reportTowerUserSpeak(report).catch(() => {})
  }
  if (openOverlay) {
    host.send('EVENT_GAME_OVERLAY', { action: OVERLAY_ACTION.setTalkingUser, uidList: speakers, channelId })
  }
}

/** Follows the engine's reports of who speaks. A user who may not speak is never shown speaking. */
export function createSpeakingWatch(
  loudest: number,
  canSpeak: () => boolean,
): (reports: VolumeReport[]) => void {
  const smooth = createLevelSmoother(METER_STEPS, loudest)
  return (reports) => {
    // A last report can come after the user has left.
    if (!voice.voiceState) return
    const myUid = user.user.uid
    const isMe = ({ uid }: VolumeReport) => uid === 0 || uid === myUid
    const own = canSpeak() ? reports.find(isMe) : undefined
    store.commit('SET_MY_SPEAKING_VOLUME', own ? smooth(own.volume) : 0)

    const others = reports.filter((report) => !isMe(report)).map(({ uid }) => uid)
    const speakers = own ? [myUid, ...others] : others
    const isSame =
      speakers.length === voice.speakers.length && voice.speakers.every((uid) => speakers.includes(uid))
    if (!isSame) tellSpeakers(speakers)
  }
}
