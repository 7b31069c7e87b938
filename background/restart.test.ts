import { spawn } from 'node:child_process'
import { afterEach, expect, it, vi } from 'vitest'
import { formerHasEnded, startElevated } from './restart'
import { native } from './system/native-library'

vi.mock('./paths', () => ({ paths: { executable: 'Kivo.exe' } }))
afterEach(() => vi.restoreAllMocks())

it.each([
  ['names this process to a copy with administrator rights', 0, true, []],
  ['holds its place again when the user refuses that', 5, false, ['createKivoMutex']],
])('%s', (_, result, isStarted, after) => {
  const calls: unknown[] = []
  for (const name of ['closeKivoMutex', 'createKivoMutex'] as const)
    vi.spyOn(native, name).mockImplementation(() => calls.push(name))
  vi.spyOn(native, 'createProcess').mockImplementation((...values) => {
    calls.push(values)
    return result
  })
  expect(startElevated()).toBe(isStarted)
  expect(calls).toEqual(['closeKivoMutex', ['Kivo.exe', `--former=${process.pid}`, true], ...after])
})

it('waits for the end of the process whose place it takes', async () => {
  const former = spawn(process.execPath, ['-e', 'setInterval(() => {}, 1000)'])
  vi.spyOn(process, 'argv', 'get').mockReturnValue(['Kivo.exe', `--former=${former.pid}`])
  const wait = formerHasEnded()
  setTimeout(() => former.kill(), 200)
  await wait
  expect(former.signalCode).toBe('SIGTERM')
})
