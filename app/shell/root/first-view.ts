const USUAL_TIME = 1500

/** Settles when the first view is there, or should be. What that view doesn't need waits, so that it comes sooner. */
export const firstViewShown = new Promise<void>((resolve) => {
  setTimeout(() => requestIdleCallback(() => resolve()), USUAL_TIME)
})
