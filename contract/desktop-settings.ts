export interface WindowBounds {
  x?: number
  y?: number
  width?: number
  height?: number
}

export interface ShortcutSetting {
  keyStr?: string
  [field: string]: unknown
}

/** The desktop settings that the host keeps in `init.json` and echoes to the UI after every change. */
export interface DesktopSettings {
  bounds?: WindowBounds
  isMaximize?: boolean
  existOnClose?: boolean
  startInTray?: boolean
  appAutoStart?: boolean
  hardwareAcceleration?: boolean
  downloadPath?: string
  openGameMonitor?: boolean
  openOverlay?: boolean
  screenCaptureShortcut?: ShortcutSetting
  openDevTools?: boolean
  isTestHotUpdate?: boolean
  canUpgradeTestVersion?: boolean
  disableUploadErrorLog?: boolean
  openEnvTests?: boolean
  /** A page has begun, and may never answer. */
  hasSilentPage?: boolean
  [key: string]: unknown
}

export interface SettingUpdate {
  key: string
  value: unknown
}
