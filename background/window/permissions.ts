import { app, type WebContents } from 'electron'
import { isSameSite } from '../addresses'
import { hostState } from '../host-state'
import { isClientPage, uiAddress } from '../messages'

const ofTheClient = new Set([
  // A development copy talks to a service on its own machine.
  ...(app.isPackaged ? [] : ['local-network-access', 'loopback-network']),
  'clipboard-read',
  'clipboard-sanitized-write',
  'fullscreen',
  'media',
  'notifications',
  'speaker-selection',
])

interface Asker {
  requestingUrl?: string
  isMainFrame: boolean
}

const isOfOwnSite = (address = '') => isSameSite(address, uiAddress)

/**
 * The client's own page may use what its views need. Of the frames in it, gadget pages may copy, and films of any site
 * may fill the screen. Sign-in pages and everything else get nothing.
 */
function mayUse(permission: string, contents: WebContents | null, { requestingUrl, isMainFrame }: Asker) {
  if (!contents || contents !== hostState.window?.webContents) return false
  if (isMainFrame) return ofTheClient.has(permission) && isClientPage(requestingUrl)
  return (
    permission === 'fullscreen' || (permission === 'clipboard-sanitized-write' && isOfOwnSite(requestingUrl))
  )
}

/** Answers the permission requests of every session that the process opens. */
export function answerPermissionRequests(): void {
  app.on('session-created', (session) => {
    session.setPermissionRequestHandler((contents, permission, answer, asker) =>
      answer(mayUse(permission, contents, asker)),
    )
    session.setPermissionCheckHandler(
      (contents, permission, origin, asker) =>
        mayUse(permission, contents, asker) ||
        // Whether a site may show notices is asked without its page.
        (permission === 'notifications' && !contents && isOfOwnSite(origin)),
    )
  })
}
