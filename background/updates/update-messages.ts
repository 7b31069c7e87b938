import { app } from 'electron'
import { fetchFile } from '../files/fetch-file'
import { hostState } from '../host-state'
import { handle, push } from '../messages'
import { native } from '../system/native-library'
import { paths } from '../paths'
import { serviceSettings } from '../settings/service-settings'
import { sendUpgradeLogs } from '../settings/storage'
import { createUpdater } from '.'

export function handleUpdateMessages(): void {
  const { downloadHost, serviceDomain, updateKey } = serviceSettings
  const update = createUpdater({
    fetch: fetchFile,
    push,
    installed: app.getVersion(),
    downloadHost: downloadHost || `https://download.${serviceDomain}`,
    publicKey: updateKey,
    folder: paths.packages,
    isTest: () => hostState.isTestHotUpdate,
    sendUpgradeLogs,
    startUpdate: native.startUpdate,
    quit: () => app.quit(),
  })
  handle('EVENT_START_UPGRADE', update)
}
