import { crashReporter } from 'electron'
import { serviceSettings } from '../settings/service-settings'

/** Keeps minidumps of crashed processes, and sends them to the collection service unless the user forbids it. */
export function startCrashReporter(uploadToServer: boolean): void {
  const { address, projectId, publicKey } = serviceSettings.crashReport
  crashReporter.start({
    companyName: 'Kivo',
    productName: 'kivo-pc',
    ignoreSystemCrashHandler: true,
    uploadToServer,
    submitURL: `${address}/api/${projectId}/minidump/?sentry_key=${publicKey}`,
  })
}

/** Follows the user's choice. */
export const sendCrashReports = (on: boolean): void => crashReporter.setUploadToServer(on)

/** Fields of all later crash reports. */
export function describeCrashes(fields: Record<string, string>): void {
  for (const [key, value] of Object.entries(fields)) crashReporter.addExtraParameter(key, value)
}
