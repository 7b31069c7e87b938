import { existsSync } from 'node:fs'
import koffi from 'koffi'
import { log } from '../logs'

type Kind = 'int' | 'bool' | 'str' | 'answer'
type Answer = (text: string) => void
interface Kinds {
  int: number
  bool: boolean
  str: string
  answer: Answer
}

/** The library's functions: the kind of the result, then those of the arguments. */
const signatures = {
  startUpdate: ['int', 'str', 'int', 'str', 'str'],
  isUpdating: ['bool'],
  createProcess: ['int', 'str', 'str', 'bool'],
  getHardwareInfo: ['int', 'answer'],
  getKivoMmInfo: ['int', 'answer'],
  getKivoCpuInfo1: ['int'],
  getKivoCpuInfo2: ['int', 'answer'],
  startGameMonitor: ['int', 'str', 'str'],
  stopGameMonitor: ['int'],
  reloadGameLib: ['int', 'str', 'str'],
  forceRefresh: ['int'],
  getAppList: ['int', 'answer'],
  getGameList: ['int', 'answer'],
  extractIcon: ['int', 'str', 'answer'],
  extractIconToBase64: ['int', 'str', 'answer'],
  addCustomGame: ['int', 'int', 'str', 'str'],
  removeCustomGame: ['int', 'int'],
  startAloneWindow: ['int', 'int', 'answer'],
  checkAloneWindow: ['int', 'answer'],
  addVoiceUser: ['int', 'str'],
  removeVoiceUser: ['int', 'str'],
  clearVoiceUser: ['int'],
  setTalkingUser: ['int', 'str'],
  callAloneWindowEditing: ['int'],
  stopAloneWindow: ['int'],
  initScreenCapture: ['int', 'answer', 'answer'],
  callScreenCapture: ['int'],
  checkScreenCapture: ['int', 'answer'],
  freeScreenCapture: ['int'],
  createKivoMutex: ['int'],
  closeKivoMutex: ['int'],
  isAdmin: ['int'],
  setMultiInstanceNotify: ['int', 'answer'],
} as const satisfies Record<string, readonly [Kind, ...Kind[]]>

type FunctionName = keyof typeof signatures
type Wrapper<S> = S extends readonly [infer R extends Kind, ...infer A extends readonly Kind[]]
  ? (...args: { -readonly [I in keyof A]: Kinds[A[I]] }) => Kinds[R] | undefined
  : never
type NativeFunctions = { [K in FunctionName]: Wrapper<(typeof signatures)[K]> }

/** These keep the callbacks of their first call and may answer again and again; all others answer once. */
const standing = new Set<FunctionName>([
  'getKivoMmInfo',
  'getKivoCpuInfo2',
  'initScreenCapture',
  'setMultiInstanceNotify',
])
const standingCallbacks = new Map<string, bigint>()
const callbackType = koffi.pointer(koffi.proto('void KivoAnswer(const char *text)'))
const nativeKinds = { int: 'int', bool: 'bool', str: 'str', answer: callbackType }

const bound = new Map<FunctionName, (...args: unknown[]) => unknown>()
let libraryPath = ''

/**
 * Binds the library at this path. Off Windows, without the file or with one that doesn't fit, every function of `native`
 * does nothing.
 */
export function loadNativeLibrary(path: string, platform: string = process.platform): void {
  log.info('dllPath', path)
  libraryPath = path
  bound.clear()
  standingCallbacks.clear()
  if (platform !== 'win32' || !existsSync(path)) {
    // Not on the terminal: machines without a C compiler have no library to develop with, and can do without.
    const message = { data: ['dllPath not exist', path], date: new Date(), level: 'error' as const }
    log.processMessage(message, { transports: ['file'] })
    return
  }
  try {
    const library = koffi.load(path)
    for (const [name, [result, ...args]] of Object.entries(signatures)) {
      const types = (args as Kind[]).map((kind) => nativeKinds[kind])
      bound.set(name as FunctionName, library.func(name, nativeKinds[result], types))
    }
  } catch (error) {
    log.error('bind dll fail', path, error)
    bound.clear()
  }
}

export const dllFileExist = (): boolean => existsSync(libraryPath)

function tell(name: FunctionName, answer: Answer, text: string): void {
  try {
    answer(text)
  } catch (error) {
    log.error(`${name} fail`, error)
  }
}

/** A callback that the library can call for as long as it may still answer. */
function nativeCallback(name: FunctionName, position: number, answer: Answer): bigint {
  const slot = `${name} ${position}`
  const kept = standingCallbacks.get(slot)
  if (kept) return kept
  const callback = koffi.register((text: string) => {
    if (!standing.has(name)) setImmediate(() => koffi.unregister(callback))
    tell(name, answer, text)
  }, callbackType)
  if (standing.has(name)) standingCallbacks.set(slot, callback)
  return callback
}

const wrap =
  (name: FunctionName) =>
  (...args: unknown[]): unknown => {
    const call = bound.get(name)
    if (!call) return undefined
    return call(
      ...args.map((value, position) =>
        typeof value === 'function' ? nativeCallback(name, position, value as Answer) : value,
      ),
    )
  }

/** The maker's native library. Functions with a callback answer through it; text answers are JSON. */
export const native = Object.fromEntries(
  Object.keys(signatures).map((name) => [name, wrap(name as FunctionName)]),
) as unknown as NativeFunctions

/** Reads the JSON text of a native answer. */
export const nativeAnswer = <T>(text: string): Partial<T> => (JSON.parse(text) || {}) as Partial<T>
