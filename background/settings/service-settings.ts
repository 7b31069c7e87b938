import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { app } from 'electron'
import { defaultServiceSettings, type ServiceSettings } from '@contract/service-settings'

/** A released copy knows only the settings that were built into it; a development copy obeys its environment. */
export function readServiceSettings(
  isPackaged: boolean,
  folder: string,
  environment: Record<string, string | undefined> = process.env,
): ServiceSettings {
  if (isPackaged) return JSON.parse(readFileSync(join(folder, 'settings.json'), 'utf8')) as ServiceSettings
  return { ...defaultServiceSettings, ...JSON.parse(environment.KIVO_SETTINGS || '{}') }
}

export const serviceSettings = readServiceSettings(app.isPackaged, app.getAppPath())
