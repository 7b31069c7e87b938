import { app, type WebContents } from 'electron'
import { hostState } from './host-state'
import { isClientPage } from './messages'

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

/** The client's own page may use what its views need; frames, sign-in pages and everything else get nothing. */
const mayUse = (permission: string, contents: WebContents | null, { requestingUrl, isMainFrame }: Asker) =>
  ofTheClient.has(permission) &&
  contents !== null &&
  contents === hostState.window?.webContents &&
  isMainFrame &&
  isClientPage(requestingUrl)

/** Answers the permission requests of every session that the process opens. */
export function answerPermissionRequests(): void {
  app.on('session-created', (session) => {
    session.setPermissionRequestHandler((contents, permission, answer, asker) =>
      answer(mayUse(permission, contents, asker)),
    )
    session.setPermissionCheckHandler((contents, permission, _origin, asker) =>
      mayUse(permission, contents, asker),
    )
  })
}
