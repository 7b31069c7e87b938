import { expect, it } from 'vitest'
import { UPLOAD_STATUS, type UploadItem } from '@/core/store/image-upload'
import { inOrder, statusText, summaryOf } from './progress'

const { waiting, uploading, success, fail } = UPLOAD_STATUS
const item = (status: number, fields: Partial<UploadItem> = {}) =>
  ({ status, percent: 0, errMsg: '', ...fields }) as UploadItem

it('what is under way stands before what waits, and what has ended comes last', () => {
  const items = [success, waiting, fail, uploading, waiting, success].map((status) => item(status))
  expect(inOrder(items).map(({ status }) => status)).toEqual([
    uploading,
    waiting,
    waiting,
    success,
    fail,
    success,
  ])
})

it('sums up', () => {
  const items = [item(success), item(fail), item(uploading)]
  expect(summaryOf(items)).toMatchObject({ success: 1, total: 3, percent: '66.7%', hasEnded: false })
  expect(summaryOf(items.slice(0, 2)).hasEnded).toBe(true)
})

it.each([
  [item(success), '上传进度：成功'],
  [item(fail), '上传失败'],
  [item(fail, { errMsg: '图片已存在' }), '上传失败，图片已存在'],
  [item(uploading, { percent: 41.25 }), '上传进度：41.3%'],
])('says how one gets on', (one, text) => expect(statusText(one)).toBe(text))
