import { fork, type ChildProcess } from 'node:child_process'
import { join } from 'node:path'
import { settingsForService } from '../../contract/service-settings'
import { buildNativeLibrary } from '../native/build'
import { RESTART_CODE, type ControlAnswer, type ControlCall, type RestartCall } from './channel'
import type { Controls } from './control'
import { root } from './root'

export interface ClientOptions {
  /** Address of the service. */
  service: string
  /** Arguments of the host process. */
  args: string[]
  /** What the page finds in its local storage when the profile is new. */
  storage?: Record<string, string>
  /** Where the interface comes from while it is being worked on. */
  developmentServer?: string
  /** The `main.js` of a release, in place of the sources. */
  program?: string
  /** Keeps what the host logs to itself; errors are shown all the same. */
  quiet?: boolean
}

type Remote = {
  [Name in keyof Controls]: (
    ...values: Parameters<Controls[Name]>
  ) => Promise<Awaited<ReturnType<Controls[Name]>>>
}

/** Starts the client's host process in the stand-in window, and again when it asks for that. */
export function startClient({
  service,
  args,
  storage = {},
  developmentServer = '',
  program = join(root, '.cache/desktop/main.js'),
  quiet,
}: ClientOptions) {
  const waiting = new Map<number, (answer: ControlAnswer) => void>()
  let child: ChildProcess
  let calls = 0

  const env = {
    ...process.env,
    KIVO_SETTINGS: JSON.stringify({
      ...settingsForService(service),
      ...JSON.parse(process.env.KIVO_SETTINGS || '{}'),
    }),
    KIVO_STORAGE: JSON.stringify(storage),
    KIVO_DEV_SERVER: developmentServer,
    KIVO_NATIVE: buildNativeLibrary(root) ?? '',
  }
  const ended = new Promise<number>((resolve) => {
    const start = (args: string[]) => {
      let nextArgs = args
      child = fork(program, args, {
        env,
        stdio: ['ignore', quiet ? 'ignore' : 'inherit', 'inherit', 'ipc'],
      })
      child.on('message', (message: ControlAnswer | RestartCall) => {
        if ('nextArgs' in message) nextArgs = message.nextArgs
        else waiting.get(message.id)?.(message)
      })
      child.on('exit', (code) => {
        if (code !== RESTART_CODE) return resolve(code ?? 1)
        for (const [id, settle] of waiting) settle({ id, error: 'The client starts again' })
        start(nextArgs)
      })
    }
    start(args)
  })

  const control = new Proxy({} as Remote, {
    get:
      (_target, name) =>
      async (...values: unknown[]) => {
        if (!child.connected) throw new Error('The client has ended')
        const id = ++calls
        const answer = new Promise<ControlAnswer>((resolve) => waiting.set(id, resolve))
        child.send({ id, name: String(name), values } satisfies ControlCall)
        const { value, error } = await Promise.race([
          answer,
          ended.then((): ControlAnswer => ({ id, error: 'The client has ended' })),
        ])
        waiting.delete(id)
        if (error) throw new Error(error)
        return value
      },
  })
  /** Windows has no signal that a program could hear, and only the host has Chromium let go of the profile. */
  const kill = () =>
    void (process.platform === 'win32' && child.connected ? child.disconnect() : child.kill())
  return { control, ended, kill }
}
