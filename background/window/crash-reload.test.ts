import { mkdtempSync, rmSync, writeFileSync, readFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { createCrashReload } from './crash-reload'
import { openPendingEvents } from '../settings/pending-events'

let folder: string
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'kivo-events-'))
  vi.useFakeTimers({ now: 1_700_000_000_000 })
})
afterEach(() => {
  vi.useRealTimers()
  rmSync(folder, { recursive: true })
})

it('reloads a crashed page once, asks when it crashes again soon, and keeps the events for a later start', async () => {
  const path = join(folder, 'native.delay.msg')
  writeFileSync(path, '{"other":1,"update_result":[{"err_code":"0","version":"0.15.0"}]}')
  const events = openPendingEvents(path)
  const reload = vi.fn<() => void>()
  const quit = vi.fn<() => void>()
  const askUser = vi.fn<() => Promise<boolean>>().mockResolvedValueOnce(true).mockResolvedValueOnce(false)
  const onCrash = createCrashReload({ saveEventLogs: events.saveEventLogs, reload, askUser, quit })
  const crash = () => onCrash({ reason: 'crashed', exitCode: 5 })

  await crash()
  expect([reload.mock.calls.length, askUser.mock.calls.length]).toEqual([1, 0])

  vi.advanceTimersByTime(10_000)
  await crash()
  expect([reload.mock.calls.length, askUser.mock.calls.length]).toEqual([2, 1])
  expect(events.list().slice(1)).toEqual(
    [
      ['render-process-gone', 1_700_000_000_000],
      ['render-process-gone-auto-reload', 1_700_000_000_000],
      ['render-process-gone', 1_700_000_010_000],
      ['render-process-gone-user-reload', 1_700_000_010_000],
    ].map(([event, eventTime]) => ({ event, eventTime, reason: 'crashed', exitCode: 5 })),
  )

  await crash()
  expect([reload.mock.calls.length, quit.mock.calls.length]).toEqual([2, 1])

  vi.advanceTimersByTime(291_000)
  await crash()
  expect([reload.mock.calls.length, askUser.mock.calls.length]).toEqual([3, 2])

  events.clear()
  expect(JSON.parse(readFileSync(path, 'utf8'))).toEqual({ other: 1, update_result: [] })
})
