import { execFile } from 'node:child_process'
import { mkdtemp, readFile, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { promisify } from 'node:util'

/** Text values of the current user's registry. The value named '' is a key's default value. */
export interface Registry {
  /** All text values of a key; none when the key is missing. */
  list(key: string): Promise<Record<string, string>>
  /** Stores a value and creates its key where needed. */
  put(key: string, name: string, value: string): Promise<void>
  remove(key: string, name: string): Promise<void>
}

const unescape = (text: string) => text.replace(/\\(.)/g, '$1')

/** The text values of the first key of an exported registry file. */
export function readExportedKey(exported: string): Record<string, string> {
  const section = exported.split(/^\[/m)[1] ?? ''
  const texts = section.matchAll(/^(?:@|"((?:[^"\\]|\\.)*)")="((?:[^"\\]|\\.)*)"\r?$/gm)
  return Object.fromEntries([...texts].map(([, name = '', value = '']) => [unescape(name), unescape(value)]))
}

/** The registry by way of the system's own `reg` program. */
export function windowsRegistry(): Registry {
  const program = join(process.env.SystemRoot ?? 'C:\\Windows', 'System32', 'reg.exe')
  const reg = (...args: string[]) => promisify(execFile)(program, args, { windowsHide: true })
  const valueName = (name: string) => (name ? ['/v', name] : ['/ve'])

  return {
    // An exported file is Unicode, while `reg query` prints in the console's code page and spoils Chinese paths.
    async list(key) {
      const folder = await mkdtemp(join(tmpdir(), 'kivo-'))
      try {
        const file = join(folder, 'key.reg')
        const found = await reg('export', `HKCU\\${key}`, file, '/y').then(
          () => true,
          () => false,
        )
        return found ? readExportedKey(await readFile(file, 'utf16le')) : {}
      } finally {
        await rm(folder, { recursive: true, force: true })
      }
    },
    async put(key, name, value) {
      await reg('add', `HKCU\\${key}`, ...valueName(name), '/t', 'REG_SZ', '/d', value, '/f')
    },
    async remove(key, name) {
      await reg('delete', `HKCU\\${key}`, ...valueName(name), '/f')
    },
  }
}

/** A registry that lives as long as the process, for development builds and other systems. */
export function memoryRegistry(): Registry {
  const keys = new Map<string, Record<string, string>>()
  return {
    list: async (key) => ({ ...keys.get(key) }),
    put: async (key, name, value) => void keys.set(key, { ...keys.get(key), [name]: value }),
    async remove(key, name) {
      const values = keys.get(key)
      if (!values || !(name in values)) throw new Error('no such value')
      delete values[name]
    },
  }
}
