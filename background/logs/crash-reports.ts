import { crashReporter } from 'electron'
import { serviceSettings } from '../settings/service-settings'

/** Sends the minidumps of crashed processes to the collection service. */
export function startCrashReporter(): void {
  const { address, projectId, publicKey } = serviceSettings.crashReport
  crashReporter.start({
    companyName: 'Kivo',
    productName: 'kivo-pc',
    ignoreSystemCrashHandler: true,
    submitURL: `${address}/api/${projectId}/minidump/?sentry_key=${publicKey}`,
  })
}

/** Fields of all later crash reports. */
export function describeCrashes(fields: Record<string, string>): void {
  for (const [key, value] of Object.entries(fields)) crashReporter.addExtraParameter(key, value)
}
