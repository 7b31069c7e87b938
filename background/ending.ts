import { cancelDownloads } from './downloads'
import { stopInputHook } from './input-hook'

/** Ends what must not outlive the process: the input hook, and downloads with what they have written so far. */
export function endWork(): void {
  stopInputHook()
  cancelDownloads()
}
