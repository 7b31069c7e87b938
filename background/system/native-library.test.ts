import { existsSync, mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import koffi from 'koffi'
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { buildNativeLibrary } from '../../dev/native/build'
import { replaceByWaiting } from './native-files'
import { loadNativeLibrary, native, nativeAnswer } from './native-library'

const library = buildNativeLibrary()
/** One that this process has loaded for itself. */
const otherLibrary = (process.report.getReport() as { sharedObjects: string[] }).sharedObjects.at(-1)!

describe.skipIf(!library)('the native library', () => {
  const dev = (definition: string) => koffi.load(library!).func(definition)
  const lastCall = () => dev('const char *dev_last_call()')()
  const answers = () => vi.fn<(text: string) => void>()
  beforeEach(() => loadNativeLibrary(library!, 'win32'))

  it('gets texts, numbers and switches as they are', () => {
    native.startUpdate('C:\\包\\app.zip', 1, '0.15.0.3', 'https://dl.kivo.example/Kivo_Setup.exe')
    expect(lastCall()).toBe('startUpdate C:\\包\\app.zip 1 0.15.0.3 https://dl.kivo.example/Kivo_Setup.exe')
    native.addCustomGame(4, 'game.exe', '游戏')
    expect(lastCall()).toBe('addCustomGame 4 game.exe 游戏')
    expect(native.createProcess('/missing/program', '', true)).not.toBe(0)
    expect(lastCall()).toBe('createProcess /missing/program [] 1')
    expect(native.isUpdating()).toBe(false)
  })

  it('guards the single instance', () => {
    expect([native.createKivoMutex(), native.createKivoMutex()]).toEqual([0, 1])
    native.closeKivoMutex()
    expect(native.createKivoMutex()).toBe(0)
    native.closeKivoMutex()
  })

  it('answers during the call or later, each caller its own', async () => {
    const during = answers()
    native.getGameList(during)
    expect(nativeAnswer(during.mock.calls[0][0])).toEqual({ games: [] })

    const later = [answers(), answers(), answers()]
    later.forEach((answer) => native.getHardwareInfo(answer))
    await vi.waitFor(() => later.forEach((answer) => expect(answer).toHaveBeenCalledOnce()))
  })

  it('gives back the callbacks that have answered, however many there were', async () => {
    const answer = answers()
    for (let call = 0; call < 20_000; call++) {
      native.getGameList(answer)
      if (call % 1000 === 0) await new Promise((resolve) => setImmediate(resolve))
    }
    expect(answer).toHaveBeenCalledTimes(20_000)
  })

  it('tells that the overlay closed, however long it was open', async () => {
    const closed = answers()
    native.startAloneWindow(7, closed)
    for (let call = 0; call < 50; call++) native.checkAloneWindow(answers())
    await new Promise((resolve) => setTimeout(resolve, 20))
    expect(closed).not.toHaveBeenCalled()
    native.stopAloneWindow()
    await vi.waitFor(() => expect(closed).toHaveBeenCalledOnce())
  })

  it('keeps the callbacks that answer again and again', async () => {
    const [first, second, started, finished, closed] = Array.from({ length: 5 }, answers)
    native.getKivoMmInfo(first)
    native.getKivoMmInfo(second)
    expect([first.mock.calls.length, second.mock.calls.length]).toEqual([2, 0])

    native.setMultiInstanceNotify(started)
    native.initScreenCapture(finished, closed)
    for (const times of [1, 2]) {
      dev('void dev_second_start(const char *)')('"C:\\Kivo.exe" -- "kivolive://island?id=5"')
      native.callScreenCapture()
      dev('void dev_close_capture()')()
      await vi.waitFor(() => {
        for (const answer of [started, finished, closed]) expect(answer).toHaveBeenCalledTimes(times)
      })
    }
    expect(started).toHaveBeenCalledWith('"C:\\Kivo.exe" -- "kivolive://island?id=5"')
  })

  it.each([
    ['off Windows', library!, 'linux'],
    ['without its file', '/missing/kivo.dll', 'win32'],
    ['with a file that is no library', import.meta.filename, 'win32'],
    ['with a library that lacks its functions', otherLibrary, 'win32'],
  ])('does nothing %s', (_case, path, platform) => {
    loadNativeLibrary(path, platform)
    const answer = answers()
    expect(native.getGameList(answer)).toBeUndefined()
    expect(native.createKivoMutex()).toBeUndefined()
    expect(answer).not.toHaveBeenCalled()
  })
})

describe('a newer native file that waits', () => {
  let folder: string
  beforeEach(() => {
    folder = mkdtempSync(join(tmpdir(), 'kivo-native-'))
    mkdirSync(join(folder, 'app'))
  })
  afterEach(() => rmSync(folder, { recursive: true }))
  const current = () => join(folder, 'kivo.dll')
  const waiting = () => join(folder, 'app', 'kivo.dll')

  it.each([true, false])('takes the place of the old one (which exists: %s)', (hasOld) => {
    if (hasOld) writeFileSync(current(), 'old')
    writeFileSync(waiting(), 'new')
    replaceByWaiting(current(), waiting())
    expect(readFileSync(current(), 'utf8')).toBe('new')
    expect([existsSync(waiting()), existsSync(`${current()}.old`)]).toEqual([false, false])
  })

  it('leaves the old one when it cannot be moved', () => {
    writeFileSync(current(), 'old')
    replaceByWaiting(current(), '/proc/version')
    expect(readFileSync(current(), 'utf8')).toBe('old')
  })
})
