import { push } from './messages'

let pageListens = false
let waiting: string | undefined

/** Hands a `kivolive:` link to the UI, as soon as its page can hear it. */
export function openAppLink(link: string | undefined): void {
  if (!link) return
  if (pageListens) push('EVENT_OPEN_SCHEME_URL', link)
  else waiting = link
}

/** Told when a page has mounted and when a new one begins to load. */
export function setPageListens(listens: boolean): void {
  pageListens = listens
  if (!listens) return
  openAppLink(waiting)
  waiting = undefined
}
