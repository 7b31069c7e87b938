import { OVERLAY_ACTION } from '@contract/host-codes'
import type { OverlayRequest } from '@contract/overlay'
import { hostState } from '../host-state'
import { log } from '../logs'
import { push } from '../messages'
import { native } from '../system/native-library'
import { OverlayFeedServer } from './overlay-feed-server'
import { serviceSettings } from '../settings/service-settings'
import { readInitData, writeInitData } from '../settings/storage'

/** More memory than this, and the overlay is on unless the user switches it off. */
const MUCH_MEMORY = 8 * 1024 ** 3

/** The two places outside the window that show the user's voice channel. */
const isRunning = { overlay: false, feed: false }
let lastStart = 0

const reportOverlay = (params: { start: boolean; autoStart?: boolean }) =>
  push('EVENT_REPORT_EVENT', { event: 'overlay_info', params })

const startAudioMonitor = () => push('EVENT_GAME_OVERLAY', { action: OVERLAY_ACTION.startAudioMonitor })

function stopAudioMonitor(): void {
  if (isRunning.overlay || isRunning.feed) return
  push('EVENT_GAME_OVERLAY', { action: OVERLAY_ACTION.stopAudioMonitor })
}

function noteOverlayClosed(): void {
  if (!isRunning.overlay) return
  isRunning.overlay = false
  stopAudioMonitor()
  reportOverlay({ start: false })
}

/** Starts the in-game overlay for the signed-in user; by itself only where the settings or the machine allow it. */
export function startOverlay({ autoStart }: { autoStart: boolean }): void {
  const { uid, totalMemory } = hostState
  log.info('startOverlay', uid)
  if (!uid) return
  let { openOverlay } = readInitData()
  if (openOverlay === undefined && totalMemory > MUCH_MEMORY) {
    openOverlay = true
    writeInitData('openOverlay', true)
  }
  if (autoStart && !openOverlay) return
  const start = ++lastStart
  native.startAloneWindow(uid, () => {
    // The overlay of an earlier start may tell late that it has closed.
    if (start === lastStart) noteOverlayClosed()
  })
  if (!isRunning.overlay) reportOverlay({ start: true, autoStart })
  isRunning.overlay = true
  startAudioMonitor()
}

const origins = Object.values(serviceSettings.streamkitHost).map((address) => new URL(address).origin)

const feed = new OverlayFeedServer(origins, {
  greeting: () => ({ cmd: 'AUTHENTICATION', args: { uid: hostState.isSignedIn ? hostState.uid : 0 } }),
  onClients: (areThere) =>
    push('EVENT_GAME_OVERLAY', { action: OVERLAY_ACTION.obsStatusChange, status: areThere ? 1 : 0 }),
  onEnd() {
    isRunning.feed = false
    stopAudioMonitor()
  },
  onMessage({ cmd, args = {} }) {
    const id = Number(args.id)
    if (cmd === 'ISLAND_LIST') push('EVENT_GAME_OVERLAY', { action: OVERLAY_ACTION.islandList })
    if (cmd === 'CHANNEL_LIST') push('EVENT_GAME_OVERLAY', { action: OVERLAY_ACTION.channelList, id })
    if (cmd === 'SET_CHANNEL') {
      const islandId = Number(args.islandId)
      push('EVENT_GAME_OVERLAY', { action: OVERLAY_ACTION.joinVoiceChannel, id, islandId })
    }
  },
})

async function startFeed(): Promise<void> {
  isRunning.feed = await feed.startServer()
  if (isRunning.feed) startAudioMonitor()
  else push('EVENT_GAME_OVERLAY', { action: OVERLAY_ACTION.startObs, hasFailed: true })
}

/** Hands a change of the voice channel to the overlay and to the feed, as far as they run. */
function tell(toOverlay: () => unknown, cmd: string, args: object): void {
  if (isRunning.overlay) toOverlay()
  if (isRunning.feed) feed.sendMessage({ cmd, args })
}
const nowhere = () => {}

export function handleOverlayRequest(request: OverlayRequest): unknown {
  switch (request?.action) {
    case OVERLAY_ACTION.callSetting:
      return native.callAloneWindowEditing()
    case OVERLAY_ACTION.start:
      hostState.uid = Math.trunc(Number(request.uid)) || 0
      return startOverlay({ autoStart: false })
    case OVERLAY_ACTION.stop:
      native.stopAloneWindow()
      return noteOverlayClosed()
    case OVERLAY_ACTION.check:
      if (!isRunning.overlay) return
      return native.checkAloneWindow((value) =>
        push('EVENT_GAME_OVERLAY', { action: OVERLAY_ACTION.check, value }),
      )
    case OVERLAY_ACTION.startObs:
      return startFeed()
    case OVERLAY_ACTION.stopObs:
      return feed.stopServer()
    case OVERLAY_ACTION.addVoiceUser: {
      const { userList: list, channelId } = request
      const users = JSON.stringify({ users: list })
      return tell(() => native.addVoiceUser(users), 'ADD_USER_LIST', { list, channelId })
    }
    case OVERLAY_ACTION.initVoiceUser: {
      const { userList: list, channelId } = request
      return tell(nowhere, 'INIT_USER_LIST', { list, channelId })
    }
    case OVERLAY_ACTION.removeVoiceUser: {
      const { uidList: list, channelId } = request
      return tell(() => native.removeVoiceUser(JSON.stringify(list)), 'REMOVE_USER_LIST', { list, channelId })
    }
    case OVERLAY_ACTION.setTalkingUser: {
      const { uidList: list, channelId } = request
      return tell(() => native.setTalkingUser(JSON.stringify(list)), 'SET_IS_TALKING', { list, channelId })
    }
    case OVERLAY_ACTION.clearVoiceUser:
      return tell(() => native.clearVoiceUser(), 'CLEAR_USER_LIST', { channelId: request.channelId })
    case OVERLAY_ACTION.islandList:
      return tell(nowhere, 'ISLAND_LIST', { list: request.list })
    case OVERLAY_ACTION.channelList:
      return tell(nowhere, 'CHANNEL_LIST', { list: request.list })
    case OVERLAY_ACTION.notInChannel:
      return tell(nowhere, 'NOT_IN_CHANNEL', request.args)
  }
}
