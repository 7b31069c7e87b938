import { apiRequest } from '../requests'

/** Leave to store a file: every field travels with the upload. */
export interface UploadPolicy {
  /** Where the file is posted to. */
  host: string
  /** In seconds since the epoch. */
  expire: number
  [field: string]: string | number
}

export const fetchUploadSign = (fields: { dir: string; host: string; limitSize: number; bucket: string }) =>
  apiRequest.post<UploadPolicy>('/api/oss/fetchUploadSign', fields)
/** An earlier upload of the same file; `status` -1 means that it broke the rules. */
export const findOssFileByMd5 = (fields: { MD5Str: string }) =>
  apiRequest.post<{ hasRecord?: boolean; status?: number; resourceUrl?: string }>(
    '/api/oss/file/history',
    fields,
  )
export const recordOssFile = (fields: {
  fileName: string
  resourceUrl: string
  fileSize: number
  MD5Str: string
  resourceType: number
}) => apiRequest.post('/api/oss/file/record', fields)
