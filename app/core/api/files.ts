import { apiClient } from '../requests/http'
import type { Replies } from '../requests/replies'

/** The kind of an uploaded or attached resource. */
export const RESOURCE_TYPE = { pic: 1, video: 3, file: 5, log: 6 } as const

/** Records an uploaded file under the MD5 digest of its bytes. */
export const recordOssFile = (fields: {
  fileName: string
  resourceUrl: string
  fileSize: number
  MD5Str: string
  resourceType: number
}) => apiClient.post('/api/oss/file/record', fields)
export const findOssFileByMd5 = (fields: { MD5Str: string }) =>
  apiClient.post<Replies['/api/oss/file/history']>('/api/oss/file/history', fields)
