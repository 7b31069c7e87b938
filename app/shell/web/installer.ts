import { INSTALLER } from './addresses'

/**
 * Downloads the installer of the desktop client, past every cache. Firefox would cut the connections of a page that goes
 * there itself.
 */
export const downloadInstaller = () =>
  void window.open(`${INSTALLER}?t=${Date.now()}&refresh=1`, '_blank', 'noopener')
