import type { BrowserWindow } from 'electron'

/** What the process remembers while it runs; it outlives a crashed page. */
export const hostState = {
  /** The current main window; everything that the host says goes to its page. */
  window: undefined as BrowserWindow | undefined,
  /** The next closing of the window is part of a quit. */
  isQuiting: false,
  /** The close button ends the program rather than hiding the window. */
  existOnClose: false,
  isTestHotUpdate: false,
  /** The signed-in user, the last one after a sign-out. */
  uid: 0,
  isSignedIn: false,
  totalMemory: 0,
}
