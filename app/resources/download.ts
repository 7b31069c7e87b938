import { FILE_DOWNLOAD_TYPE } from '@contract/host-codes'
import { host, useHostMessage } from '@/core/host'
import { toast } from '@/core/utils/feedback'

const KEY = 'usingTutorials'

/** Saves a file among the downloads and shows it there. */
export const download = (url: string, filename: string) =>
  host.send('EVENT_SAVE_FILE', {
    url,
    filename,
    progressKey: KEY,
    openFolderWhenDone: true,
    dbType: 'auto',
  })

/** Tells of downloads that fail while the calling window is open. */
export const useDownloadFailures = () =>
  useHostMessage('EVENT_UPDATE_FILE_DOWNLOAD', ({ type, progressKey }) => {
    if (progressKey === KEY && type === FILE_DOWNLOAD_TYPE.fail) toast('下载失败')
  })
