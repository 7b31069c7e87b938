const ASK_AGAIN_MS = 5000
const PATIENCE_MS = 1000

/** Whether the site answers, whatever the browser has kept of it. */
export const isReachable = () =>
  fetch(location.href, { method: 'HEAD', cache: 'no-store' }).then(
    ({ ok }) => ok,
    () => false,
  )

/** Settles once the site can be reached. */
export async function untilReachable(): Promise<void> {
  while (!(await isReachable())) await new Promise((done) => setTimeout(done, ASK_AGAIN_MS))
}

/**
 * Whether a part still can't be had. Safari, which doesn't name the one that has failed, never asks again, and neither do
 * Firefox and older Chromium.
 */
async function isLost(error: unknown): Promise<boolean> {
  const [part] = /https?:\/\/\S+/.exec(String(error)) ?? []
  if (!part) return true
  try {
    if (part.endsWith('.css')) return !(await fetch(part)).ok
    await import(/* @vite-ignore */ part)
    return false
  } catch {
    return true
  }
}

/** Something was typed that the page doesn't keep, as it keeps drafts. */
let hasTyped = false
function noteTyping({ target }: Event) {
  const field = target as HTMLElement
  if (!field.isContentEditable || field.closest('[role=dialog]')) hasTyped = true
}

/** For Chromium to ask, the listener has to be there still when the event is over. */
function ask(event: Event): void {
  event.preventDefault()
  setTimeout(() => removeEventListener('beforeunload', ask))
}
/** Loads the page anew. Where that could lose something the browser asks first. */
export function loadAnew(): void {
  if (hasTyped) addEventListener('beforeunload', ask)
  location.reload()
}

/**
 * Tells of parts of the page that a browser can't get: without the network, or because a new release has taken them away.
 * `lost` hears of those that only loading the page anew brings, `failed` of others.
 */
export function watchParts({ failed, lost }: { failed: () => void; lost: () => void }): void {
  let isWaiting = false
  addEventListener('input', noteTyping, true)
  addEventListener('vite:preloadError', async ({ payload }) => {
    const isLate = new Promise<false>((done) => setTimeout(done, PATIENCE_MS, false))
    if (await Promise.race([isReachable(), isLate])) {
      // This tells a user who pressed again, so an earlier press that still waits below must not tell as well.
      isWaiting = false
      return (await isLost(payload)) ? lost() : failed()
    }
    failed()
    if (isWaiting) return
    isWaiting = true
    await untilReachable()
    if (isWaiting && (await isLost(payload))) lost()
    isWaiting = false
  })
}
