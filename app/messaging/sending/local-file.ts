import { host } from '@/core/host'
import type { LocalFile } from '@/core/types'
import { addressOf } from '@/core/utils/files'
import type { HostToUi } from '@contract/host-messages'

export interface ReadFile {
  file: File
  /** By which a picture or a player can show it. */
  path: string
}

/** Has the host read a file that lies on the disk. */
function readFromDisk({ path, name, type }: LocalFile): Promise<File> {
  return new Promise((resolve, reject) => {
    const heard = ({ data, err, option }: HostToUi['EVENT_READ_FILE']) => {
      if (option.fileLocalPath !== path) return
      host.off('EVENT_READ_FILE', heard)
      if (data) resolve(new File([data as Uint8Array<ArrayBuffer>], name, { type }))
      else reject(err)
    }
    host.on('EVENT_READ_FILE', heard)
    host.send('EVENT_READ_FILE', { fileLocalPath: path })
  })
}

export const withAddress = (file: File): ReadFile => ({ file, path: addressOf(file) })

export const readLocalFile = async (localFile: LocalFile) => withAddress(await readFromDisk(localFile))
