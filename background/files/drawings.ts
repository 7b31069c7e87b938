import { app, type WebContents } from 'electron'
import { OWN_DRAWING } from '@contract/content-policy'
import { isSameSite } from '../addresses'
import { uiAddress } from '../messages'

const isDrawing = (name: string, values: string[]) =>
  name.toLowerCase() === 'content-type' && values.some((value) => /svg/i.test(value))
/** The development service draws its own pictures, and marks them; uploads have no mark. */
const isMarked = (name: string) => !app.isPackaged && name.toLowerCase() === OWN_DRAWING

/**
 * Keeps drawings (SVG) from elsewhere out of the client's own pages: a stranger can write one that never ends, and the
 * window would stand still. Other makers' pages keep theirs.
 */
export function refuseDrawings({ session }: WebContents): void {
  const filter = { urls: ['http://*/*', 'https://*/*'], types: ['image' as const, 'xhr' as const] }
  session.webRequest.onHeadersReceived(filter, ({ url, initiatorOrigin, responseHeaders = {} }, answer) => {
    const headers = Object.entries(responseHeaders)
    // What the host loads itself, to save it, has no page that asks.
    const isForClient =
      initiatorOrigin !== undefined &&
      (!initiatorOrigin.startsWith('http') || isSameSite(initiatorOrigin, uiAddress))
    const cancel =
      isForClient &&
      !isSameSite(url, uiAddress) &&
      headers.some(([name, values]) => isDrawing(name, values)) &&
      !headers.some(([name]) => isMarked(name))
    answer({ cancel })
  })
}
