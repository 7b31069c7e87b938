import type { FileDownloadType } from './host-codes'

/** The kind of record that the UI keeps for a downloaded file. */
export type LocalFileType = 'channel' | 'chat' | 'articleComment' | 'articleDetail' | 'articleDetailImages'
/** Of an "auto" file no record is kept. */
export type DownloadKind = LocalFileType | 'auto'

export interface SaveFileRequest {
  url: string
  filename?: string
  /** Expected size in bytes; when given, the free space is checked first. */
  fileSize?: number
  /** The requester's own key; without one no progress is reported. */
  progressKey?: string
  dbType?: DownloadKind
  openFolderWhenDone?: boolean
}

export interface FileDownloadState {
  type: FileDownloadType
  percent: number
  progressKey?: string
  path?: string
  err?: string
  dbType?: DownloadKind
}

export interface FileOpenRequest {
  path: string
  msgId?: string
  inFolder?: boolean
}

export interface FileReadRequest {
  fileLocalPath: string
  [field: string]: unknown
}

export interface FileReadReply {
  data?: Uint8Array
  err?: unknown
  option: FileReadRequest
}
