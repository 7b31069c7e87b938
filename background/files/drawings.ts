import { app, type WebContents } from 'electron'
import { OWN_DRAWING } from '@contract/content-policy'
import { isSameSite } from '../addresses'
import { isReport, isSmall, isTooLarge } from './large-pictures'
import { uiAddress } from '../messages'

const isDrawing = (name: string, values: string[]) =>
  name.toLowerCase() === 'content-type' && values.some((value) => /svg/i.test(value))
/** The development service draws its own pictures, and marks them; uploads have no mark. */
const isMarked = (name: string) => !app.isPackaged && name.toLowerCase() === OWN_DRAWING

/**
 * Keeps pictures out of the client's own pages with which a stranger could make the window stand still: drawings (SVG),
 * which may never end, and what has countless points. Other makers' pages keep theirs.
 */
export function refuseEndlessPictures({ session }: WebContents): void {
  const filter = { urls: ['http://*/*', 'https://*/*'], types: ['image' as const, 'xhr' as const] }
  session.webRequest.onHeadersReceived(filter, async (reply, answer) => {
    const { url, initiatorOrigin, resourceType, responseHeaders = {} } = reply
    const headers = Object.entries(responseHeaders)
    // What the host loads itself, to save it, has no page that asks.
    const isForClient =
      initiatorOrigin !== undefined &&
      (!initiatorOrigin.startsWith('http') || isSameSite(initiatorOrigin, uiAddress))
    if (!isForClient || isSameSite(url, uiAddress)) return answer({})
    if (headers.some(([name, values]) => isDrawing(name, values)))
      return answer({ cancel: !headers.some(([name]) => isMarked(name)) })
    // The page draws what it loads as a picture, at its full size.
    const isKnown = resourceType !== 'image' || isSmall(url) || isReport(url)
    answer({ cancel: !isKnown && (await isTooLarge(url)) })
  })
}
