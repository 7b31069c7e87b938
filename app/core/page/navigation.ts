import type { Router } from 'vue-router'

let router: Router | undefined

/** The shell hands over its router before anything is shown. */
export const setRouter = (filled: Router | undefined) => void (router = filled)

function filled(): Router {
  if (!router) throw new Error('the shell has not handed over its router yet')
  return router
}

/** The way to the client's views for code below the shell. A refused or repeated push resolves with its failure. */
export const navigation = {
  push: (to: Parameters<Router['push']>[0]) => filled().push(to),
  replace: (to: Parameters<Router['replace']>[0]) => filled().replace(to),
  resolve: (path: string) => filled().resolve(path),
  get current() {
    return filled().currentRoute.value
  },
}
