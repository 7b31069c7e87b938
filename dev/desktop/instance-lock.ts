import { existsSync, readFileSync, renameSync, rmSync, watch, writeFileSync, type FSWatcher } from 'node:fs'
import { join } from 'node:path'
import { profileFolder } from './profile'

const PATIENCE_MS = 3000
const lock = join(profileFolder, 'running')
const secondStart = join(profileFolder, 'second-start')

let watcher: FSWatcher | undefined

function holderLives(): boolean {
  try {
    return process.kill(Number(readFileSync(lock, 'utf8')), 0)
  } catch {
    return false
  }
}

/** Hands this start's arguments to the running client, which removes the file when it has read it. */
function handOver(): boolean {
  const draft = `${secondStart}-${process.pid}`
  writeFileSync(draft, JSON.stringify({ argv: process.argv, folder: process.cwd() }))
  renameSync(draft, secondStart)
  const pause = new Int32Array(new SharedArrayBuffer(4))
  for (let waited = 0; waited < PATIENCE_MS && existsSync(secondStart); waited += 20)
    Atomics.wait(pause, 0, 0, 20)
  return !existsSync(secondStart)
}

/**
 * Whether this is the only client on its profile. A process number alone proves nothing, since the system gives
 * it out again; so the holder counts as running only when it takes the arguments.
 */
export function takeLock(onSecondStart: (argv: string[], folder: string) => void): boolean {
  if (watcher) return true
  if (holderLives() && handOver()) return false

  rmSync(secondStart, { force: true })
  writeFileSync(lock, String(process.pid))
  watcher = watch(profileFolder, () => {
    if (!existsSync(secondStart)) return
    const start = JSON.parse(readFileSync(secondStart, 'utf8')) as { argv: string[]; folder: string }
    rmSync(secondStart)
    onSecondStart(start.argv, start.folder)
  })
  return true
}

export function giveUpLock(): void {
  if (!watcher) return
  watcher.close()
  rmSync(lock, { force: true })
}
