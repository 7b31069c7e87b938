import type { Router } from 'vue-router'
import { noteChange } from './double-click'
import { isMobile } from './platform'

let router: Router | undefined

/** The addresses of the views up to the one that shows. */
let trail: string[] = []
/** The places at which the trail and the page begin: in the router's count, and among the frame's own entries. */
let start = 0
let firstEntry = 0

/** Phones may know nothing of these entries. */
const entry = () => window.navigation?.currentEntry?.index ?? 0

/** How many views lie behind the one that shows. */
export const viewDepth = () => ((window.history.state as { position?: number } | null)?.position ?? 0) - start

/** The page's start hands over its router. */
export function setRouter(given: Router): void {
  router = given
  start = viewDepth()
  firstEntry = entry()
  given.afterEach(({ fullPath }, _from, failure) => {
    isGoingBack = false
    if (failure) return
    noteChange()
    // The mouse has a way back of its own, which can lead to before the beginning.
    start += Math.min(0, viewDepth())
    firstEntry = Math.min(firstEntry, entry())
    trail = [...trail.slice(0, viewDepth()), fullPath]
  })
}

/** The last view of another page, in whose place this one was opened. */
const pageBehind = () =>
  window.navigation
    ?.entries()
    .slice(0, firstEntry)
    .findLast(({ url }) => url !== location.href)

/** Whether a step back would leave the frame. */
export const leadsOut = (steps: number): boolean => trail.length <= steps && !pageBehind()

export const currentRoute = () => router?.currentRoute.value

const STEP_PATIENCE = 1000
let isGoingBack = false

/**
 * Goes back. The page follows a moment later; pressing again until then changes nothing. A frame shares one history with
 * the client, whose own view a step in it could move: the view behind takes the place of this one instead.
 */
export function stepBack(steps: number): void {
  if (isGoingBack) return
  isGoingBack = true
  const address = trail.at(-1 - steps)
  if (isMobile()) history.go(-steps)
  else if (address === undefined) history.go((pageBehind()?.index ?? entry()) - entry())
  else {
    trail = trail.slice(0, -steps)
    start += steps
    void router?.replace(address)
  }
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
