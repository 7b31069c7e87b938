import { push } from './messages'
import { paths } from './paths'
import { openPendingEvents } from './pending-events'
import { openSettingsFile } from './settings-file'

/** The desktop settings of this user; the UI hears of every change. */
export const { readInitData, writeInitData } = openSettingsFile(paths.settings, (settings) =>
  push('EVENT_UPDATE_USER_INIT_DATA', settings),
)

export const pendingEvents = openPendingEvents(paths.pendingEvents)
