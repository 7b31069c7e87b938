/** The numbers that the service and its clients agree on, as the service knows them. */

export { PERMISSION } from '../../app/core/permission'

export const CHANNEL = {
  text: 1,
  voice: 2,
  feeds: 3,
  article: 4,
  link: 5,
  resource: 6,
  gadget: 7,
  payText: 8,
} as const

export const JOIN = { everybody: 1, apply: 2, nobody: 3, inviteCode: 4, question: 5, test: 6 } as const

export const MESSAGE = { text: 1, picture: 2, video: 3, repost: 4, file: 5, card: 6, system: 1000 } as const
export const CHAT_MESSAGE = { text: 1, picture: 2, video: 3, audio: 4, system: 5 } as const

export const ONLINE = { offline: 0, online: 1, busy: 2, away: 3, invisible: 4 } as const
export const MIC_QUEUE = { audience: 1, handsUp: 2, speaker: 3 } as const

/** The families of broker items. */
export const FAMILY = { chat: 1, live: 2, island: 3 } as const

/** Broker items of private chat. */
export const CHAT_ITEM = { chat: 1, recall: 2, read: 3, channelPrivate: 301 } as const

/** Broker items of islands and their channels. */
export const ITEM = {
  system: 1,
  chat: 2,
  deleteChat: 3,
  joinVoice: 4,
  quitVoice: 5,
  switchMic: 6,
  channelNotice: 7,
  reaction: 8,
  islandInfo: 10,
  addChannel: 11,
  channelInfo: 12,
  deleteChannel: 13,
  sortChannel: 14,
  article: 15,
  memberJoin: 16,
  memberUpdate: 17,
  memberQuit: 18,
  islandDismiss: 19,
  memberAccepted: 20,
  editMessage: 30,
  topMessage: 31,
  cancelTopMessage: 32,
  closeTopBar: 33,
  moveVoiceMember: 40,
  switchSpeaker: 43,
  downMic: 44,
  upMic: 45,
  handsUp: 46,
  inviteUpMic: 47,
  rejectHandsUp: 50,
  voicePattern: 51,
  openAirdrop: 54,
  closeAirdrop: 55,
  inviteOpenMic: 56,
  refuseOpenMic: 57,
  canSpeak: 58,
  addGroup: 60,
  updateGroup: 61,
  joinedElsewhere: 80,
  channelNotify: 81,
  islandNotify: 82,
  wearMedal: 83,
  islandPermission: 100,
  joinApply: 101,
  userPermission: 102,
  onlineStatus: 209,
  playingGame: 210,
  userBlock: 211,
  removedContent: 212,
  giveGifts: 301,
  giftsOpen: 302,
  openSocialCard: 400,
  closeSocialCard: 401,
  voiceTag: 800,
  batchPublish: 5001,
  tableImport: 5002,
} as const

/** Statuses by which clients tell refusals apart. */
export const STATUS = {
  clock: -9,
  signedOut: -1003,
  refused: -1,
  notBuilt: -404,
  failed: -500,
  noPermission: -15002,
  notFound: -15004,
  /** Sending refuses with these, because their messages reach the user. */
  silenced: -15037,
  tooFast: -15039,
  chatRefused: 15301,
  wrongAnswer: -15029,
} as const
