/** Code tables that both processes use in their messages. */

/** How far an update has come; the host itself tells of downloading and failing only. */
export const HOT_UPDATE_STATUS = { START: 1, DOWNLOADING: 2, UNZIP: 3, SUCCESS: 4, FAIL: 0 } as const

export const FILE_DOWNLOAD_TYPE = {
  downloading: 'downloading',
  finish: 'finish',
  fail: 'fail',
  quit: 'quit',
} as const
export type FileDownloadType = keyof typeof FILE_DOWNLOAD_TYPE

export const OVERLAY_ACTION = {
  callSetting: 1,
  start: 2,
  stop: 3,
  check: 4,
  addVoiceUser: 5,
  removeVoiceUser: 6,
  clearVoiceUser: 7,
  setTalkingUser: 8,
  startObs: 9,
  stopObs: 10,
  startAudioMonitor: 11,
  stopAudioMonitor: 12,
  islandList: 13,
  channelList: 14,
  joinVoiceChannel: 15,
  obsStatusChange: 16,
  initVoiceUser: 17,
  notInChannel: 18,
} as const
