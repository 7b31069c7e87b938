import { ref } from 'vue'
import { openers } from '@/core/popups/openers'
import { useRequest } from '@/core/requests'
import { toast } from '@/core/utils/feedback'
import { addressOf, inputFileSelect } from '@/core/utils/files'
import { file as fileNames } from '@/core/utils/ids'
import { ossUpload, tellUploadRefusal } from '@/core/utils/upload'

const PICTURES = ['.png', '.jpg', '.jpeg']
const MAX_ICON = 2 * 1024 * 1024
const ICON_SIZE = 256
const MAX_PICTURE = 5 * 1024 * 1024

/** Lets the user choose a file that is no larger than `maxSize`. */
export const choosePicture = (accept: string, maxSize: number, take: (file: File) => void) =>
  inputFileSelect({ accept }, ({ target }) => {
    const file = target.files?.[0]
    if (!file) return
    if (file.size > maxSize) toast('图片大小超出限制')
    else take(file)
  })

/** Lets the user cut a part of this shape from a picture; gives the address under which it is stored. */
export async function cropTo(file: File, width: number, height: number): Promise<string> {
  const { src } = await openers.imageCropper({ src: addressOf(file), width, height })
  return src
}
export const crop = (file: File, side: number) => cropTo(file, side, side)

/**
 * An island's picture, which may move. Of several that are chosen one after the other the last one counts, whichever
 * is stored first.
 */
export function usePicture(take: (url: string) => void, width: number, height = width) {
  const storing = ref(0)
  let chosen = 0
  let taken = 0

  async function store(file: File) {
    const number = ++chosen
    // A cut picture would stand still.
    const isMoving = file.type === 'image/gif'
    if (isMoving) storing.value++
    let url: string | undefined
    const keep = async () =>
      (url = await (isMoving ? ossUpload(file) : cropTo(file, width, height)).catch(tellUploadRefusal))
    await useRequest()
      .run(keep)
      .finally(() => isMoving && storing.value--)
    if (!url || number < taken) return
    taken = number
    take(url)
  }
  return {
    choose: () => choosePicture([...PICTURES, '.gif'].join(), MAX_PICTURE, (file) => void store(file)),
    /** Whether a chosen one is still on its way; tells the user if so. */
    isComing(): boolean {
      if (storing.value) toast('请在上传完成后提交')
      return storing.value > 0
    },
  }
}

/** Lets the user choose and cut a channel's icon. */
export const chooseIcon = (take: (url: string) => void) =>
  choosePicture(PICTURES.join(), MAX_ICON, (file) => {
    if (PICTURES.includes(fileNames.getSuffix(file.name))) crop(file, ICON_SIZE).then(take, () => {})
    else toast('图片格式不正确')
  })
