import dayjs from 'dayjs'
import { RESOURCE_TYPE } from '@/core/api'
import { useBus } from '@/core/bus'
import { host } from '@/core/host'
import { report } from '@/core/report'
import { store } from '@/core/store'
import { ossUpload } from '@/core/utils/upload'

async function uploadLogs(): Promise<void> {
  const answer = host.next('EVENT_UPLOAD_ERROR_LOG')
  host.send('EVENT_UPLOAD_ERROR_LOG')
  const { data } = await answer
  const name = `log_${store.state.user.user.uid}_${dayjs().format('YYYY-MM-DD_HH:mm:ss.SSS')}.zip`
  const file = new File([data as Uint8Array<ArrayBuffer>], name, { type: 'application/zip' })
  report('local_log_upload', {
    ossFileName: await ossUpload(file, { type: RESOURCE_TYPE.log, useMd5Name: false }),
  })
}

/** Sends the client's logs when the service asks for them, unless the user's settings forbid it. */
export const useLogUpload = () =>
  useBus('MQTT_NEED_UPLOAD_USER_LOG', () => {
    if (!store.state.common.userInitData.disableUploadErrorLog) uploadLogs().catch(console.warn)
  })
