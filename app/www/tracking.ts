type Command = (...command: unknown[]) => void

interface Tracker {
  get: (name: 'clientId') => string
}

export interface TrackedWindow {
  /** The statistics service's queue. */
  _hmt?: unknown[]
  /** The tag-based service's queue, and the command that its loader brings. */
  dataLayer?: unknown[]
  ga?: Command
}

const CLIENT_ID = 'ga:clientId'

export function insertScript(src: string, onload?: () => void): void {
  const script = Object.assign(document.createElement('script'), { src, async: true, onload: onload ?? null })
  const first = document.querySelector('script')!
  first.before(script)
}

/** Counts visits of the page. The script's address ends with the page's key. */
export function countVisits(scriptUrl: string, key: string): void {
  const page = window as TrackedWindow
  page._hmt ??= []
  insertScript(scriptUrl + key)
}

/** Starts the tag-based service's tracker, which knows a browser again by what it stored and not by a cookie. */
export function setUpTracker(propertyId: string): void {
  const page = window as TrackedWindow
  const layer = (page.dataLayer ??= [])
  // The loader takes a command only as the arguments of a function.
  function command(..._parts: unknown[]) {
    layer.push(arguments)
  }
  command('js', new Date())
  command('config', propertyId)
  const ga = page.ga!
  ga('create', propertyId, { storage: 'none', clientId: localStorage.getItem(CLIENT_ID) ?? undefined })
  ga((tracker: Tracker) => localStorage.setItem(CLIENT_ID, tracker.get('clientId')))
  // Pages may lie under a scheme of the client's own.
  ga('set', 'checkProtocolTask', null)
  ga('set', 'userId', localStorage.getItem('uid') ?? '')
}

export const loadTracker = (scriptUrl: string, propertyId: string): void =>
  insertScript(scriptUrl + propertyId, () => setUpTracker(propertyId))
