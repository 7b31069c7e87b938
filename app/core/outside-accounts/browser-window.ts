import type { ThirdPartyWindowRequest } from '@contract/host-messages'
import type { SignedInUser } from '@/core/types'
import { createUUID } from '@/core/utils/ids'

/** What the page to which an outside sign-in returns tells the window that has opened it. */
export interface OAuthCallbackMessage {
  /** Of a failure it ends in "_FAIL". */
  type: string
  value: {
    account?: SignedInUser
    token?: string
    promptMobileBinding?: boolean
    registerCode?: string
    upowerAddresses?: string[]
    message?: string
  }
}

/** The storage key of the secret by which the opener knows its answer. Each secret is good for one answer. */
const AWAITED = 'awaited_outside_answer'

/** Adds what nobody else can know to the `state` with which the service's answers are told apart. */
function withSecret(url: string, secret: string): string {
  return url.replace(/([?&]state=\d+)/, `$1-${secret}`)
}

let stopHearing = () => {}

/**
 * Opens an outside sign-in page in a window of its own, and gives the message of this site's page to which the sign-in
 * returns. When the user closes the window the promise stays open.
 */
export function askOutside({
  url,
  width = 800,
  height = 600,
}: ThirdPartyWindowRequest): Promise<OAuthCallbackMessage> {
  stopHearing()
  const secret = createUUID()
  sessionStorage.setItem(AWAITED, secret)
  const place = `left=${screenX + (outerWidth - width) / 2},top=${screenY + (outerHeight - height) / 2}`
  const opened = window.open(
    withSecret(url, secret),
    '_blank',
    `popup,width=${width},height=${height},${place}`,
  )

  return new Promise((resolve) => {
    function hear({ origin, source, data }: MessageEvent<OAuthCallbackMessage>) {
      if (!opened || source !== opened || origin !== location.origin) return
      stopHearing()
      opened.close()
      resolve(data)
    }
    stopHearing = () => removeEventListener('message', hear)
    addEventListener('message', hear)
  })
}

/**
 * The page of this site that has opened this window and awaits this answer, if there is one: strangers can lead their
 * visitors here with an account of their own.
 */
export function openerFor({ state }: Record<string, string>): Window | undefined {
  try {
    const opener = window.opener as Window | null
    // This throws when the opener is a page of another site.
    const secret = opener?.sessionStorage.getItem(AWAITED)
    if (!opener || !secret || (state !== undefined && state.replace(/^\d+-/, '') !== secret)) return undefined
    opener.sessionStorage.removeItem(AWAITED)
    return opener
  } catch {
    return undefined
  }
}
