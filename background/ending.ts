import { cancelDownloads } from './files/downloads'
import { stopInputHook } from './system/input-hook'

/** Ends what must not outlive the process: the input hook, and downloads with what they have written so far. */
export function endWork(): void {
  stopInputHook()
  cancelDownloads()
}
