import { addImageWatermark } from '@/core/api'
import type { PostOptions } from '@/core/openers'
import { store } from '@/core/store'
import { hideLoading, showLoading, toast } from '@/core/utils/feedback'
import { ossUploadList, UploadError } from '@/core/utils/upload'

const TIFF = 'image/tiff'
const TOO_LARGE = '大小超过20M'
const FOR_THE_USER = -90909

function explain(error: unknown) {
  if (!(error instanceof UploadError)) return
  if (error.msg === TOO_LARGE) toast('上传图片大小不能超过 20M!')
  else if (error.status === FOR_THE_USER) toast(error.msg)
}

async function withWatermark(urls: string[], channelId: PostOptions['channelId']) {
  const { prevNickName, nickName } = store.state.user.user
  const markText = `Kivo@${prevNickName || nickName}`
  const { imgUrls } = await addImageWatermark({ channelId, imgUrls: JSON.stringify(urls), markText })
  return imgUrls?.length ? imgUrls : urls
}

/** Stores pictures and gives their addresses; none when that failed, of which the user is told. */
export async function uploadPictures(
  files: File[],
  { channelId, cantQrcode }: PostOptions,
  hasRemark = false,
): Promise<string[]> {
  if (files[0]?.type === TIFF) {
    toast('不支持tiff文件')
    return []
  }
  const pictures = files.filter(({ type }) => type !== TIFF)
  if (!pictures.length) return []
  showLoading()
  try {
    const urls = await ossUploadList(pictures, { useMd5Name: true, cantQrcode })
    return hasRemark ? await withWatermark(urls, channelId) : urls
  } catch (error) {
    explain(error)
    return []
  } finally {
    hideLoading()
  }
}
