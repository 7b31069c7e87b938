import { openers } from '@/core/openers'
import { toast } from '@/core/utils/feedback'
import { addressOf, inputFileSelect } from '@/core/utils/files'
import { file as fileNames } from '@/core/utils/ids'

const PICTURES = ['.png', '.jpg', '.jpeg']
const MAX_ICON = 2 * 1024 * 1024
const ICON_SIZE = 256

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

/** Lets the user choose and cut a channel's icon. */
export const chooseIcon = (take: (url: string) => void) =>
  choosePicture(PICTURES.join(), MAX_ICON, (file) => {
    if (PICTURES.includes(fileNames.getSuffix(file.name))) crop(file, ICON_SIZE).then(take, () => {})
    else toast('图片格式不正确')
  })
