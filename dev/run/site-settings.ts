import { existsSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { defaultServiceSettings, type ServiceSettings } from '../../contract/service-settings.ts'

/** Where a build finds the settings of the service whose web pages it makes. */
export const SITE_SETTINGS = '.cache/site-settings.json'

export function readSiteSettings(root: string): ServiceSettings {
  const file = join(root, SITE_SETTINGS)
  return existsSync(file)
    ? (JSON.parse(readFileSync(file, 'utf8')) as ServiceSettings)
    : defaultServiceSettings
}

/** The module of the settings, as a build has it. */
export const settingsModule = (settings: ServiceSettings) =>
  `export const defaultServiceSettings = ${JSON.stringify(settings)}`
