import { existsSync, mkdirSync } from 'node:fs'
import { join, resolve } from 'node:path'
import { parseArgs } from 'node:util'
import { root } from './root'

const { values } = parseArgs({
  strict: false,
  options: {
    headless: { type: 'boolean' },
    'remote-debugging-port': { type: 'string' },
    'user-data-dir': { type: 'string' },
  },
})

export const headless = values.headless === true
export const debuggingPort = values['remote-debugging-port'] as string | undefined

/** Holds everything that this client keeps, so that several can run side by side. */
export const profileFolder = resolve((values['user-data-dir'] as string) ?? join(root, '.cache/profile'))

const folders = new Map<string, string>()

/** The folders and files that the shell names. All lie in the profile. */
export function getPath(name: string): string {
  if (name === 'exe')
    return join(profileFolder, 'program', process.platform === 'win32' ? 'Kivo.exe' : 'Kivo')
  const folder = folders.get(name) ?? join(profileFolder, name)
  if (!existsSync(folder)) mkdirSync(folder, { recursive: true })
  return folder
}

/** Like the shell, it takes only a folder that is there. */
export function setPath(name: string, folder: string): void {
  if (!existsSync(folder)) throw new Error(`Failed to set path: ${folder}`)
  folders.set(name, folder)
}
