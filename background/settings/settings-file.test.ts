import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { existsSync, mkdtempSync, readFileSync, renameSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { buildSync } from 'esbuild'
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import type { DesktopSettings } from '@contract/desktop-settings'
import { openSettingsFile } from './settings-file'

vi.mock(import('node:fs'), async (load) => {
  const files = await load()
  return { ...files, renameSync: vi.fn(files.renameSync) }
})

let folder: string
beforeEach(() => void (folder = mkdtempSync(join(tmpdir(), 'kivo-settings-'))))
afterEach(() => rmSync(folder, { recursive: true }))

describe('the settings file', () => {
  it('begins empty, keeps every write and echoes the whole object', () => {
    const path = join(folder, 'init.json')
    const echo = vi.fn<(settings: DesktopSettings) => void>()
    const file = openSettingsFile(path, echo)

    expect(file.readInitData()).toEqual({})
    expect(readFileSync(path, 'utf8')).toBe('{}')

    file.writeInitData('startInTray', true)
    file.writeInitData('bounds', { width: 1500, height: 900 })
    const settings = { startInTray: true, bounds: { width: 1500, height: 900 } }
    expect(echo).toHaveBeenLastCalledWith(settings)
    expect(openSettingsFile(path, echo).readInitData()).toEqual(settings)
  })

  it.each(['{"startInTray":tr', '[1]', '"text"'])('puts a corrupt file aside and begins anew: %s', (text) => {
    const path = join(folder, 'init.json')
    writeFileSync(path, text)
    const file = openSettingsFile(path, () => {})
    file.writeInitData('existOnClose', true)
    expect(file.readInitData()).toEqual({ existOnClose: true })
    expect(readFileSync(`${path}.corrupt`, 'utf8')).toBe(text)
  })

  it.each(['EPERM', 'EACCES', 'EBUSY'])('is written although another program reads it: %s', (code) => {
    const file = openSettingsFile(join(folder, 'init.json'), () => {})
    const refuse = () => {
      throw Object.assign(new Error('in use'), { code })
    }
    vi.mocked(renameSync).mockImplementationOnce(refuse).mockImplementationOnce(refuse)
    expect(file.writeInitData('existOnClose', true)).toBe(true)
    expect(file.readInitData()).toEqual({ existOnClose: true })
  })

  it('changes nothing and echoes nothing when it cannot be written', () => {
    const echo = vi.fn<(settings: DesktopSettings) => void>()
    const file = openSettingsFile(join(folder, 'missing', 'init.json'), echo)
    expect(file.writeInitData('existOnClose', true)).toBe(false)
    expect(echo).not.toHaveBeenCalled()
  })

  it('is whole at any moment at which a process that writes it may be killed', async () => {
    const program = join(folder, 'writer.cjs')
    buildSync({
      stdin: {
        contents: `
          import { writeSync } from 'node:fs'
          import { openSettingsFile } from './settings-file'
          const file = openSettingsFile(process.argv[2], () => {})
          for (let count = 1; ; count++) {
            file.writeInitData('count', count)
            if (count === 1) writeSync(1, 'writing')
          }`,
        resolveDir: import.meta.dirname,
        loader: 'ts',
      },
      outfile: program,
      bundle: true,
      platform: 'node',
      logLevel: 'error',
    })

    const path = join(folder, 'init.json')
    const file = openSettingsFile(path, () => {})
    const kept = 'x'.repeat(20_000)
    file.writeInitData('kept', kept)
    for (let round = 0; round < 5; round++) {
      const writer = spawn(process.execPath, [program, path], { stdio: ['ignore', 'pipe', 'ignore'] })
      const end = once(writer, 'exit')
      await once(writer.stdout, 'data')
      try {
        // What lies there now is what a writer that is killed now leaves.
        for (let look = 0; look < 80; look++) {
          expect(file.readInitData()).toEqual({ kept, count: expect.any(Number) })
        }
      } finally {
        writer.kill('SIGKILL')
      }
      await end
    }
    expect(file.readInitData()).toEqual({ kept, count: expect.any(Number) })
    expect(existsSync(`${path}.corrupt`)).toBe(false)
  })
})
