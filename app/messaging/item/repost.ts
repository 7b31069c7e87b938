import { openers } from '@/core/popups/openers'
import { useRequest } from '@/core/requests'
import { openGadgetView } from '@/core/utils/gadget-views'
import { checkKivoDomain, dealKivoLink } from '@/core/utils/links'
import { linkAddress } from '../content/links'

/** App links whose page the web site has as well. */
const WEB_PAGES = { 'kivolive://island?id=': '/i?id=', 'kivolive://articleDetail?id=': '/a?id=' }
const GADGET = /^kivolive:\/\/gadget\/(\d+)(?:\?(.+))?$/

/** The page reads its route before its other parameters, so a leading `path` value goes in front of the query. */
const withRouteFirst = (query: string) => {
  const [, route, rest] = /^path=([^&]*)&(.+)$/.exec(query) ?? []
  return route === undefined ? `?${query}` : `${route}?${rest}`
}

/** The address to which a forwarded message leads, if it may be opened. */
export const repostAddress = (link = '') => (link ? linkAddress(link) : undefined)

/**
 * Opens what a forwarded message leads to, or offers the phone app for links that only the app knows. A gadget link
 * without a query opens in the island of the message.
 */
export function openRepost(link: string, islandId = 0, event?: Event): void {
  if (checkKivoDomain(link)) return void dealKivoLink(link, event)
  const page = Object.entries(WEB_PAGES).find(
    ([start]) => link.startsWith(start) && link.length > start.length,
  )
  if (page) return void dealKivoLink(page[1] + link.slice(page[0].length), event)
  const [, gadgetId, query = islandId && `islandId=${islandId}`] = GADGET.exec(link) ?? []
  if (gadgetId && query) return void useRequest().run(() => openGadgetView(gadgetId, withRouteFirst(query)))
  const address = repostAddress(link)
  if (address) dealKivoLink(address, event)
  else void openers.downloadApp()
}
