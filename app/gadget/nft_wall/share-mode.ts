import { loadOutsideScript } from '@/core/page/outside-scripts'
import { settings } from '@/core/constants'
import { toast } from '../runtime/feedback'

interface InstallAttribution {
  new (options: { appKey: string }, params: object): object
  parseUrlParams(): object
}
interface AppOpener {
  openAppUrl(target: string, params: object, attribution: object): Promise<unknown>
}

declare global {
  interface Window {
    InstallAttribution?: InstallAttribution
    _ki?: AppOpener
  }
}

let opener: { appLink: AppOpener; attribution: object } | undefined

/** Makes `openAppIsland` work outside the client; gives whether it does. */
export async function startShareMode(): Promise<boolean> {
  const { attribution, appOpener } = settings.outsideFiles
  try {
    await Promise.all([loadOutsideScript(attribution), loadOutsideScript(appOpener)])
  } catch (error) {
    console.warn(error)
  }
  const { InstallAttribution, _ki: appLink } = window
  if (!InstallAttribution || !appLink) return false
  const options = { appKey: settings.attributionAppKey }
  opener ??= {
    appLink,
    attribution: new InstallAttribution(options, InstallAttribution.parseUrlParams()),
  }
  return true
}

/** Opens the phone app at an island, or leads the reader on to it. */
export async function openAppIsland(id: string): Promise<void> {
  await opener?.appLink.openAppUrl('island', { id }, opener.attribution).catch(toast)
}
