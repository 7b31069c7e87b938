import { push } from '../messages'
import { paths } from '../paths'
import { openPendingEvents } from './pending-events'
import { openSettingsFile } from './settings-file'

/** The desktop settings of this user; the UI hears of every change. */
export const { readInitData, writeInitData } = openSettingsFile(paths.settings, (settings) =>
  push('EVENT_UPDATE_USER_INIT_DATA', settings),
)

export const pendingEvents = openPendingEvents(paths.pendingEvents)

/** Hands the events of earlier runs to the usage reports. */
export function sendUpgradeLogs(): void {
  const events = pendingEvents.list()
  if (events.length) push('EVENT_REPORT_UPGRADE_LOGS', events)
}
