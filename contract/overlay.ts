import { OVERLAY_ACTION } from './host-codes'

type Action = typeof OVERLAY_ACTION

/** A voice member as the in-game overlay and the streaming feed know it; an update carries the changed field only. */
export interface OverlayVoiceUser {
  uid: number
  nickName?: string
  avatarUrl?: string
  micStatus?: number
  spkStatus?: number
}

interface Place {
  id: number
  title: string
}

/** What the UI tells the overlay and the streaming feed, or asks of them. */
export type OverlayRequest =
  | { action: Action['callSetting' | 'check' | 'startObs' | 'stopObs'] }
  | { action: Action['start' | 'stop']; uid?: number }
  | { action: Action['addVoiceUser' | 'initVoiceUser']; userList: OverlayVoiceUser[]; channelId?: number }
  | { action: Action['removeVoiceUser' | 'setTalkingUser']; uidList: number[]; channelId?: number }
  | { action: Action['clearVoiceUser']; channelId?: number }
  | { action: Action['islandList' | 'channelList']; list: Place[] }
  | {
      action: Action['notInChannel']
      args: { islandId: number; islandTitle: string; channelId: number; channelTitle: string }
    }

/** What the host asks of the UI for them, and how they are. */
export type OverlayNotice =
  | { action: Action['startAudioMonitor' | 'stopAudioMonitor' | 'islandList'] }
  | { action: Action['channelList']; id: number }
  | { action: Action['joinVoiceChannel']; id: number; islandId: number }
  | { action: Action['obsStatusChange']; status: 0 | 1 }
  /** The streaming feed could not be started. */
  | { action: Action['startObs']; hasFailed: true }
  /** JSON text of `{appStatus, shortcutKey, shortcutKeyEnabled}`. */
  | { action: Action['check']; value: string }
