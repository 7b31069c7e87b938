import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { strFromU8, unzipSync } from 'fflate'
import { afterEach, beforeEach, expect, it } from 'vitest'
import { configureLog, log, packLogs } from '.'

let folder: string
beforeEach(() => void (folder = mkdtempSync(join(tmpdir(), 'kivo-logs-'))))
afterEach(() => {
  log.transports.file.level = false
  rmSync(folder, { recursive: true })
})

const contents = (zip: Uint8Array) =>
  Object.fromEntries(Object.entries(unzipSync(zip)).map(([name, bytes]) => [name, strFromU8(bytes)]))

it('writes lines with time and level, and packs them with the settings', () => {
  configureLog(join(folder, 'logs'))
  log.transports.console.level = false
  log.error('saveEventLogs fail', 7)
  const line = readFileSync(join(folder, 'logs/main.log'), 'utf8')
  expect(line).toMatch(/^\[\d{4}-\d\d-\d\d \d\d:\d\d:\d\d\.\d{3}\] \[error\] {1,2}saveEventLogs fail 7\r?\n$/)

  writeFileSync(join(folder, 'logs/agora/声音.log'), 'voice')
  writeFileSync(join(folder, 'init.json'), '{}')
  expect(contents(packLogs(join(folder, 'init.json'), join(folder, 'logs')))).toMatchObject({
    'init.json': '{}',
    'kivo/main.log': line,
    'kivo/agora/声音.log': 'voice',
  })
})

it('packs the settings alone when there is no log folder', () => {
  writeFileSync(join(folder, 'init.json'), '{}')
  expect(contents(packLogs(join(folder, 'init.json'), join(folder, 'missing')))).toEqual({
    'init.json': '{}',
  })
})
