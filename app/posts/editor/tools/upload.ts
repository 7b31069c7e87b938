import { addImageWatermark } from '@/core/api'
import type { PostOptions } from '@/core/popups/openers'
import { useRequest } from '@/core/requests'
import { store } from '@/core/store'
import { hideLoading, showLoading, toast } from '@/core/utils/feedback'
import { ossUploadList, UploadError } from '@/core/utils/upload'

const TIFF = 'image/tiff'
const TOO_LARGE = '大小超过20M'

function explain(error: unknown) {
  const { msg } = error instanceof UploadError ? error : { msg: '上传失败' }
  if (msg) toast(msg === TOO_LARGE ? '上传图片大小不能超过 20M!' : msg)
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
  let urls: string[] = []
  async function upload() {
    const stored = await ossUploadList(pictures, { useMd5Name: true, cantQrcode })
    urls = hasRemark ? await withWatermark(stored, channelId) : stored
  }
  showLoading()
  await useRequest().run(upload).catch(explain).finally(hideLoading)
  return urls
}
