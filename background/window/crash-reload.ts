const LEAST_TIME_BETWEEN_RELOADS = 300_000

interface CrashReload {
  saveEventLogs(event: string, details: object): void
  reload(): void
  /** Shows the question; true when the user wants the page back. */
  askUser(): Promise<boolean>
  quit(): void
}

/** Brings a crashed page back by itself, but leaves it to the user when it crashes again within five minutes. */
export function createCrashReload({ saveEventLogs, reload, askUser, quit }: CrashReload) {
  let lastAutomaticReload = -Infinity
  return async (details: object): Promise<void> => {
    saveEventLogs('render-process-gone', details)
    if (performance.now() - lastAutomaticReload > LEAST_TIME_BETWEEN_RELOADS) {
      lastAutomaticReload = performance.now()
      reload()
      saveEventLogs('render-process-gone-auto-reload', details)
      return
    }
    saveEventLogs('render-process-gone-user-reload', details)
    if (await askUser()) reload()
    else quit()
  }
}
