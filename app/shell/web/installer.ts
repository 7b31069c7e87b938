import { DOWNLOAD_HOST } from '@/core/constants'

/** Downloads the installer of the desktop client, past every cache. */
export const downloadInstaller = () =>
  location.assign(`${DOWNLOAD_HOST}/Kivo_Setup.exe?t=${Date.now()}&refresh=1`)
