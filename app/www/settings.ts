import type { ServiceSettings } from '@contract/service-settings'

declare global {
  /** The build puts in each value that a script of the site names; whatever nobody names stays outside. */
  const SETTINGS: ServiceSettings

  interface Window {
    /** The service's common web script, unless it didn't load. */
    _ki?: { reportEvent: (eventName: string, params: Record<string, string>) => unknown }
  }
}
