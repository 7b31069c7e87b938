/**
 * Every message that passes between the host process and the UI, with its payload.
 * `void` means that the message carries nothing.
 */
import type {
  FileDownloadState,
  FileOpenRequest,
  FileReadReply,
  FileReadRequest,
  SaveFileRequest,
} from './files'
import type { DesktopSettings, SettingUpdate } from './desktop-settings'
import type { CustomGame, GameMonitorRequest, PlayingGames, RunningProgram } from './games'
import type { OverlayNotice, OverlayRequest } from './overlay'
import type { UpdateRequest, UpdateState } from './updates'

export interface ThirdPartyWindowRequest {
  url: string
  replyEventName: string
  width?: number
  height?: number
  redirectUri?: string
}

export type SystemInfoQuestion = 'appDataPath' | 'hardwareInfo' | 'isAdmin'

export interface HardwareInfo {
  cpu: string
  memory: string
  display: string
  otherInfo: string
}

/** The two halves of a usage sample arrive one after the other. */
export type UsageSample =
  | { kivo_mem1: number; kivo_mem: number; mem: number; eventTime: number }
  | { kivo_cpu: number; cpu: number; eventTime: number }

export interface PendingEvent {
  event: string
  params?: Record<string, unknown>
  [field: string]: unknown
}

/** An event of the global key and mouse hook. */
export interface InputHookEvent {
  /** Windows virtual key code. */
  rawcode?: number
  button?: number
  [field: string]: unknown
}

/** What the UI sends to the host. */
export interface UiToHost {
  EVENT_UI_APP_MOUNTED: void
  /** The page still answers a while after its first view. */
  EVENT_PAGE_ANSWERS: void
  EVENT_UPDATE_USER_INIT_DATA: SettingUpdate
  EVENT_REGISTER_SHORTCUT: Pick<DesktopSettings, 'screenCaptureShortcut'>
  EVENT_OPEN_AUTO_START: void
  EVENT_CLOSE_AUTO_START: void
  EVENT_SWITCH_START_IN_TRAY: void
  EVENT_SWITCH_EXIST_ON_CLOSE: void
  EVENT_SWITCH_HARDWARE_ACCELERATION: void
  EVENT_CHANGE_DOWNLOAD_FOLDER: { title?: string; defaultPath?: string; buttonLabel?: string } | void
  EVENT_RESTART_APP: { needAdmin?: boolean } | void
  EVENT_QUIT_APP: void
  EVENT_NEW_MESSAGE: void
  EVENT_FOCUS: void
  EVENT_RESTORE_APP: void
  EVENT_START_SCREEN_CAPTURE: void
  EVENT_MINIMIZE_APP_START_SCREEN_CAPTURE: void
  EVENT_FILE_CHECK: { path: string; msgId?: string } | string
  EVENT_READ_FILE: FileReadRequest
  EVENT_OPEN_FILE: FileOpenRequest | string
  EVENT_SAVE_FILE: SaveFileRequest | string
  EVENT_APP_GET_PATH_LIST: string[]
  EVENT_GET_SYSTEM_INFO: SystemInfoQuestion
  EVENT_SWITCH_IO_HOOK: boolean
  EVENT_USER_LOGIN: number | '' | void
  EVENT_CLEAR_UPGRADE_LOGS: void
  EVENT_START_UPGRADE: UpdateRequest
  EVENT_GAME_MONITOR: GameMonitorRequest
  EVENT_GAME_OVERLAY: OverlayRequest
  EVENT_UPLOAD_ERROR_LOG: void
  THIRD_EVENT: ThirdPartyWindowRequest
  'window-event': 'window-minimize' | 'window-maximize' | 'window-close'
  'request-application-menu': void
}

/** What the host sends to the UI, as an answer or unasked. */
export interface HostToUi {
  EVENT_KEY_DOWN: InputHookEvent
  EVENT_KEY_UP: InputHookEvent
  EVENT_MOUSE_DOWN: InputHookEvent
  EVENT_MOUSE_UP: InputHookEvent
  EVENT_BROWSER_WINDOW_FOCUS: void
  EVENT_BROWSER_WINDOW_BLUR: void
  /** Whether the window can be seen. The page's own `document.hidden` is false even in the tray. */
  EVENT_BROWSER_WINDOW_SHOWN: boolean
  /** The client is about to quit; the page answers with the same message once it has ended its work. */
  EVENT_QUIT_APP: void
  EVENT_OPEN_SCHEME_URL: string
  EVENT_UPDATE_USER_INIT_DATA: DesktopSettings
  /** A setting that the user has changed could not be stored. */
  EVENT_UPDATE_USER_INIT_DATA_ERROR: void
  EVENT_REGISTER_SHORTCUT: { screenCaptureShortcut: boolean }
  EVENT_FINISH_SCREEN_CAPTURE: void
  EVENT_CLOSE_SCREEN_CAPTURE: void
  EVENT_APP_GET_PATH_LIST: string[]
  EVENT_GET_SYSTEM_INFO: string | { action: 'isAdmin'; isAdmin: boolean }
  EVENT_HARDWARE_INFO: HardwareInfo
  EVENT_PC_USAGE: UsageSample
  EVENT_REPORT_EVENT: { event: string; params: Record<string, unknown> }
  EVENT_REPORT_UPGRADE_LOGS: PendingEvent[]
  EVENT_HOT_UPDATE_STATE: UpdateState
  EVENT_READ_FILE: FileReadReply
  EVENT_OPEN_FILE_SUCCESS: string
  EVENT_OPEN_FILE_ERROR: string
  EVENT_UPDATE_FILE_DOWNLOAD: FileDownloadState
  EVENT_UPDATE_FILE_DOWNLOAD_FINISH: FileDownloadState
  EVENT_UPDATE_APP_LIST: { list: RunningProgram[] }
  EVENT_UPDATE_CUSTOM_GAME_HISTORY: { list: CustomGame[] }
  EVENT_UPDATE_PLAYING_GAME_LIST: PlayingGames | void
  EVENT_UPDATE_PLAYING_GAME_STATUS: { id: number; isStart: boolean }
  EVENT_GAME_OVERLAY: OverlayNotice
  /** A zip of the logs, or why there is none. */
  EVENT_UPLOAD_ERROR_LOG: { data: Uint8Array; error?: undefined } | { data?: undefined; error: string }
  EVENT_IDLE_NOTIFY: { isIdle: boolean }
  THIRD_EVENT_CALLBACK: { url: string; eventName: string }
}
