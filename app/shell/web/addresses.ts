import { DOWNLOAD_HOST } from '@/core/constants'

export const INSTALLER = `${DOWNLOAD_HOST}/Kivo_Setup.exe`
/** Where the official island answers questions. */
export const SERVICE_CHANNEL = '/channel/102473/113023'
export const DISCOVER = '/channel/discover'
