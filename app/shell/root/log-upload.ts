import { useBus } from '@/core/bus'
import { uploadLogs } from '@/core/log-upload'
import { store } from '@/core/store'
import { isDesktopClient } from '@/core/utils/environment'

/** Sends the client's logs when the service asks for them, unless the user's settings forbid it. */
export const useLogUpload = () =>
  useBus('MQTT_NEED_UPLOAD_USER_LOG', () => {
    if (isDesktopClient && !store.state.common.userInitData.disableUploadErrorLog)
      uploadLogs().catch(console.warn)
  })
