import { existsSync } from 'node:fs'
import type { PendingEvent } from '@contract/host-messages'
import { readJsonFile, writeJsonFile } from './json-file'
import { log } from '../logs'

export interface PendingEvents {
  /** Keeps an event for the usage reports of the next start. */
  saveEventLogs(event: string, details: object): void
  list(): PendingEvent[]
  clear(): void
}

/** Events that survive a restart. The native updater writes its results into the same file. */
export function openPendingEvents(path: string): PendingEvents {
  const entries = (file: Record<string, unknown> | undefined): PendingEvent[] =>
    Array.isArray(file?.update_result) ? file.update_result : []

  return {
    saveEventLogs(event, details) {
      try {
        const file = readJsonFile(path)
        const entry = { ...details, event, eventTime: Date.now() }
        writeJsonFile(path, { ...file, update_result: [...entries(file), entry] })
      } catch (error) {
        log.error('saveEventLogs fail', error)
      }
    },
    list() {
      try {
        return entries(readJsonFile(path))
      } catch {
        return []
      }
    },
    clear() {
      try {
        if (existsSync(path)) writeJsonFile(path, { ...readJsonFile(path), update_result: [] })
      } catch {
        // The entries stay and are reported once more after the next start.
      }
    },
  }
}
