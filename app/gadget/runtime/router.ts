import type { Router } from 'vue-router'

let router: Router | undefined

/** How deep in the history a view lies; the router keeps it with each entry. */
export const viewPosition = () => (window.history.state as { position?: number } | null)?.position ?? 0

let firstPosition = 0

/** The page's start hands over its router. */
export function setRouter(given: Router): void {
  router = given
  firstPosition = viewPosition()
  given.afterEach(() => void (isGoingBack = false))
}

/**
 * Whether a step back would leave the page. A frame shares one history with the client, whose own view would move then;
 * addresses tell nothing, as the first route may have been replaced.
 */
export const leadsOut = (steps: number): boolean => viewPosition() - steps < firstPosition

export const currentRoute = () => router?.currentRoute.value

const STEP_PATIENCE = 1000
let isGoingBack = false

/** Goes back in the history. The page follows a moment later; pressing again until then changes nothing. */
export function stepBack(steps: number): void {
  if (isGoingBack) return
  isGoingBack = true
  history.go(-steps)
  // Where nothing lies behind, nothing follows.
  setTimeout(() => (isGoingBack = false), STEP_PATIENCE)
}

/**
 * Calls back once the page shows another route, since a router changes the address without a `hashchange`. Calling the
 * listener that this gives does so at once, which is how things that stand over the page close themselves.
 */
export function hashChangeEvent(callback: () => void): () => void {
  let isOver = false
  const stop = router?.afterEach((_to, _from, failure) => failure || listener())
  const listener = () => {
    if (isOver) return
    isOver = true
    stop?.()
    callback()
  }
  return listener
}
