import { app, type WebContents } from 'electron'
import { OWN_DRAWING } from '@contract/content-policy'
import { isSamePage, isSameSite } from '../addresses'
import { isReport, isSmall, isTooLarge } from './large-pictures'
import { uiAddress } from '../messages'

const isDrawing = (name: string, values: string[]) =>
  name.toLowerCase() === 'content-type' && values.some((value) => /svg/i.test(value))
/** The development service draws its own pictures, and marks them; uploads have no mark. */
const isMarked = (name: string) => !app.isPackaged && name.toLowerCase() === OWN_DRAWING

const CAPTCHA_PAGE = new URL('/captcha-frame.html', uiAddress).href

/**
 * Keeps pictures out of the client's own pages with which a stranger could make the window stand still: drawings (SVG),
 * which may never end, and what has countless points. Other makers' pages keep theirs, and so do their captchas.
 */
export function refuseEndlessPictures({ session }: WebContents): void {
  const filter = { urls: ['http://*/*', 'https://*/*'], types: ['image' as const, 'xhr' as const] }
  session.webRequest.onHeadersReceived(filter, async (reply, answer) => {
    const { url, initiatorOrigin, frame, resourceType, responseHeaders = {} } = reply
    const headers = Object.entries(responseHeaders)
    // What the host loads itself, to save it, has no page that asks.
    const isForClient =
      initiatorOrigin !== undefined &&
      (!initiatorOrigin.startsWith('http') || isSameSite(initiatorOrigin, uiAddress))
    const isForCaptcha = frame != null && isSamePage(frame.url, CAPTCHA_PAGE)
    if (!isForClient || isForCaptcha || isSameSite(url, uiAddress)) return answer({})
    if (headers.some(([name, values]) => isDrawing(name, values)))
      return answer({ cancel: !headers.some(([name]) => isMarked(name)) })
    // The page draws what it loads as a picture, at its full size.
    const isKnown = resourceType !== 'image' || isSmall(url) || isReport(url)
    answer({ cancel: !isKnown && (await isTooLarge(url)) })
  })
}
