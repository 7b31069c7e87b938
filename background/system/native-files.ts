import { existsSync, renameSync, rmSync } from 'node:fs'
import { log } from '../logs'

/** Puts the newer copy that an update left waiting in the place of the current file; a failure keeps the old. */
export function replaceByWaiting(current: string, waiting: string): void {
  if (!existsSync(waiting)) return
  const old = `${current}.old`
  const hadOld = existsSync(current)
  try {
    if (hadOld) renameSync(current, old)
    try {
      renameSync(waiting, current)
    } catch (error) {
      if (hadOld) renameSync(old, current)
      throw error
    }
  } catch (error) {
    log.error('replace native file fail', current, error)
    return
  }
  try {
    rmSync(old, { force: true })
  } catch {
    // Still in use by a running program; the next replacement writes over it.
  }
}
