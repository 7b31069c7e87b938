import type { DesktopSettings } from '@contract/desktop-settings'
import { readJsonFile, writeJsonFile } from './json-file'
import { log } from '../logs'

export interface SettingsFile {
  readInitData(): DesktopSettings
  /** Gives whether it could be stored. */
  writeInitData(key: string, value: unknown): boolean
}

/** The desktop settings in the file at `path`; `echo` hears them whole after every change. */
export function openSettingsFile(path: string, echo: (settings: DesktopSettings) => void): SettingsFile {
  return {
    readInitData() {
      try {
        const settings = readJsonFile(path)
        if (!settings) writeJsonFile(path, {})
        return settings ?? {}
      } catch (error) {
        log.error('get initPath fail', error)
        return {}
      }
    },
    writeInitData(key, value) {
      try {
        const settings = { ...readJsonFile(path), [key]: value }
        writeJsonFile(path, settings)
        echo(settings)
        return true
      } catch (error) {
        log.error('set initPath fail', error)
        return false
      }
    },
  }
}
