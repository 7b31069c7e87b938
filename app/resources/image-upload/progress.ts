import { UPLOAD_STATUS, type UploadItem } from '@/core/store/image-upload'

const RANKS: Record<number, number> = { [UPLOAD_STATUS.uploading]: 0, [UPLOAD_STATUS.waiting]: 1 }
const rankOf = ({ status }: UploadItem) => RANKS[status] ?? 2

/** What is under way comes first, then what waits, then what has ended. */
export const inOrder = (items: UploadItem[]) => items.toSorted((one, other) => rankOf(one) - rankOf(other))

export function summaryOf(items: UploadItem[]) {
  const count = (status: number) => items.filter((item) => item.status === status).length
  const success = count(UPLOAD_STATUS.success)
  const fail = count(UPLOAD_STATUS.fail)
  const total = items.length
  return {
    success,
    fail,
    total,
    uploading: count(UPLOAD_STATUS.uploading),
    hasEnded: success + fail === total,
    percent: `${total ? (((success + fail) * 100) / total).toFixed(1) : '0.0'}%`,
  }
}

export function statusText({ status, percent, errMsg }: UploadItem): string {
  if (status === UPLOAD_STATUS.success) return '上传进度：成功'
  if (status === UPLOAD_STATUS.fail) return errMsg ? `上传失败，${errMsg}` : '上传失败'
  return `上传进度：${percent.toFixed(1)}%`
}
