import { mkdtempSync, readFileSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import type { HostToUi } from '@contract/host-messages'
import { createGameMonitor, type GameMonitorFacilities } from './game-monitor'

type Answer = (text: string) => void

let folder: string
let running: object[]
const told: [keyof HostToUi, unknown][] = []
const native = {
  getGameList: (answer: Answer) => answer(JSON.stringify({ games: running })),
  getAppList: (answer: Answer) => answer(JSON.stringify({ apps: [program] })),
  extractIconToBase64: vi.fn<(path: string, answer: Answer) => void>((_path, answer) => answer('aWNvbg==')),
  addCustomGame: vi.fn<(id: number, exe: string, description: string) => void>(),
  removeCustomGame: () => {},
  forceRefresh: () => {},
  reloadGameLib: vi.fn<(library: string, custom: string) => void>(),
  startGameMonitor: () => {},
}
const program = { exe: 'own.exe', path: 'C:\\own.exe', desc: '', title: '自制' }
const ofLibrary = { id: '7', type: '1', path: 'C:\\seven.exe', time: 100 }

beforeEach(() => {
  vi.useFakeTimers()
  vi.clearAllMocks()
  folder = mkdtempSync(join(tmpdir(), 'kivo-games-'))
  running = []
  told.length = 0
})
afterEach(() => {
  vi.useRealTimers()
  rmSync(folder, { recursive: true })
})

const open = () =>
  createGameMonitor({
    push: (channel: keyof HostToUi, payload?: unknown) => void told.push([channel, payload]),
    native,
    libraryFile: join(folder, 'gameLib.json'),
    customFile: join(folder, 'customGameLib.json'),
  } as unknown as GameMonitorFacilities)

const heard = (channel: keyof HostToUi) =>
  told.splice(0).flatMap(([name, payload]) => (name === channel ? [payload] : []))
const customGames = () =>
  JSON.parse(readFileSync(join(folder, 'customGameLib.json'), 'utf8')).data as { id: number; time: number }[]

it('tells of a library game when it starts, every five minutes and when it ends', () => {
  const monitor = open()
  monitor.answer({ action: 'updateGameLib', gameList: [{ id: 7, title: 'Seven', titleCN: '七', icon: 'i' }] })
  running = [ofLibrary]
  monitor.watch(true)
  const game = { id: 7, title: 'Seven', titleCN: '七', icon: 'i', path: 'C:\\seven.exe', time: 100 }
  const list = ['EVENT_UPDATE_PLAYING_GAME_LIST', { gameList: [game], customGameList: [] }]
  expect(told.splice(0)).toEqual([['EVENT_UPDATE_PLAYING_GAME_STATUS', { id: 7, isStart: true }], list])

  vi.advanceTimersByTime(300_000)
  expect(told.splice(0)).toEqual([])
  vi.advanceTimersByTime(5000)
  expect(told.splice(0)).toEqual([list])

  running = []
  vi.advanceTimersByTime(5000)
  expect(told.splice(0)).toEqual([
    ['EVENT_UPDATE_PLAYING_GAME_STATUS', { id: 7, isStart: false }],
    ['EVENT_UPDATE_PLAYING_GAME_LIST', { gameList: [], customGameList: [] }],
  ])
})

it('is silent while it is off, and begins anew when it is on again', () => {
  const monitor = open()
  running = [ofLibrary]
  monitor.watch(true)
  told.length = 0
  monitor.watch(false)
  expect(told.splice(0)).toEqual([['EVENT_UPDATE_PLAYING_GAME_LIST', undefined]])
  vi.advanceTimersByTime(400_000)
  expect(told).toEqual([])
  monitor.watch(true)
  expect(heard('EVENT_UPDATE_PLAYING_GAME_STATUS')).toEqual([{ id: 7, isStart: true }])
})

it('keeps the programs that the user adds, with numbers of their own, over a restart', () => {
  let monitor = open()
  const add = () => monitor.answer({ action: 'addCustomGame', ...program })
  add()
  expect(native.extractIconToBase64).not.toHaveBeenCalled()
  monitor.answer({ action: 'listApp' })
  for (let count = 0; count < 3; count++) add()
  monitor.answer({ action: 'removeCustomGame', id: 3 })
  add()
  monitor.answer({ action: 'removeCustomGame', id: 2 })
  add()
  expect(customGames().map(({ id }) => id)).toEqual([1, 3, 4])

  monitor = open()
  monitor.answer({ action: 'updateCustomGame', id: 4, showname: '新名' })
  running = [{ id: '4', type: '2', path: program.path, time: 5 }]
  vi.advanceTimersByTime(60_000)
  told.length = 0
  monitor.watch(true)
  const icon = 'data:image/png;base64,aWNvbg=='
  const game = { id: 4, title: '新名', path: program.path, icon, time: 5 }
  expect(told).toEqual([['EVENT_UPDATE_PLAYING_GAME_LIST', { gameList: [], customGameList: [game] }]])
  expect(customGames().at(-1)!.time).toBe(Math.ceil(Date.now() / 1000))
})

it('an empty library, or a request without content, changes no file', () => {
  const monitor = open()
  monitor.answer({ action: 'updateGameLib', gameList: [{ id: 7, title: 'Seven' }] })
  monitor.answer({ action: 'updateGameLib', gameList: [] })
  monitor.answer(undefined)
  expect(readFileSync(join(folder, 'gameLib.json'), 'utf8')).toContain('Seven')
  expect(native.reloadGameLib).toHaveBeenCalledTimes(2)
})
