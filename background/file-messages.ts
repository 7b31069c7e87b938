import { existsSync } from 'node:fs'
import { readFile } from 'node:fs/promises'
import { app, net, shell } from 'electron'
import type { FileOpenRequest } from '@contract/files'
import { saveFile, type DownloadFacilities } from './downloads'
import { log } from './logs'
import { handle, push } from './messages'
import { native } from './native-library'
import { readInitData } from './storage'

const downloadFacilities: DownloadFacilities = {
  fetch: (url, options) => net.fetch(url, options),
  downloadFolder: () => readInitData().downloadPath || app.getPath('downloads'),
  report: push,
  showInFolder: (path) => shell.showItemInFolder(path),
}

/** Whether the file is still there; the page hears when it is not. */
function fileCheck(file: string | { path: string; msgId?: string }): boolean {
  const { path, msgId = '' } = typeof file === 'string' ? { path: file } : file
  if (existsSync(path)) return true
  push('EVENT_OPEN_FILE_ERROR', msgId)
  return false
}

async function openFile({ path, msgId = '', inFolder, isExe }: FileOpenRequest): Promise<void> {
  if (inFolder) {
    shell.showItemInFolder(path)
  } else if (isExe) {
    log.info('open exe file', path)
    const isStarted = native.createProcess(path, '', false) === 0
    push(isStarted ? 'EVENT_OPEN_FILE_SUCCESS' : 'EVENT_OPEN_FILE_ERROR', msgId)
  } else {
    const problem = await shell.openPath(path).catch(String)
    if (problem) push('EVENT_OPEN_FILE_ERROR', msgId)
  }
}

export function handleFileMessages(): void {
  handle('EVENT_SAVE_FILE', (request) => saveFile(request, downloadFacilities))
  handle('EVENT_FILE_CHECK', fileCheck)
  handle('EVENT_OPEN_FILE', async (file) => {
    if (fileCheck(file)) await openFile(typeof file === 'string' ? { path: file } : file)
  })
  handle('EVENT_READ_FILE', async (option) => {
    try {
      push('EVENT_READ_FILE', { data: await readFile(option.fileLocalPath), option })
    } catch (error) {
      log.error('read file fail', error)
      push('EVENT_READ_FILE', { err: String(error), option })
    }
  })
}
