import { setTimeout as wait } from 'node:timers/promises'
import { app } from 'electron'
import { argumentsOfNextStart, switchValue } from './command-line'
import { native } from './system/native-library'
import { paths } from './paths'

/** How long the former process may take to end; one that hangs is not waited for. */
const PATIENCE_MS = 5000

let nextStart: { link?: string } | undefined

/** Has the program start once more when it has ended, with this link. */
export function startAgain(link = nextStart?.link): void {
  nextStart = { link }
}

/** Keeps the promise of `startAgain`. An updater that waits for the end needs the program's files to itself. */
export function startAgainIfWanted(): void {
  if (!nextStart || native.isUpdating()) return
  app.relaunch({ args: argumentsOfNextStart(process.argv.slice(1), nextStart.link) })
}

/** Starts a copy with administrator rights in the place of this process, and gives whether the user allowed it. */
export function startElevated(): boolean {
  native.closeKivoMutex()
  const isStarted = native.createProcess(paths.executable, `--former=${process.pid}`, true) === 0
  if (!isStarted) native.createKivoMutex()
  return isStarted
}

function isRunning(id: number): boolean {
  try {
    return process.kill(id, 0)
  } catch {
    return false
  }
}

/** Waits for the process whose place this one takes: until it ends, what the page has stored is out of reach. */
export async function formerHasEnded(): Promise<void> {
  const former = Number(switchValue(process.argv, 'former'))
  const start = performance.now()
  while (former && isRunning(former) && performance.now() - start < PATIENCE_MS) await wait(50)
}
