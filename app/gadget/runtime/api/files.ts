import type { Replies } from '@/core/requests/replies'
import { apiRequest } from '../requests'

export const fetchUploadSign = (fields: { dir: string; host: string; limitSize: number; bucket: string }) =>
  apiRequest.post<Replies['/api/oss/fetchUploadSign']>('/api/oss/fetchUploadSign', fields)
export const findOssFileByMd5 = (fields: { MD5Str: string }) =>
  apiRequest.post<Replies['/api/oss/file/history']>('/api/oss/file/history', fields)
export const recordOssFile = (fields: {
  fileName: string
  resourceUrl: string
  fileSize: number
  MD5Str: string
  resourceType: number
}) => apiRequest.post('/api/oss/file/record', fields)
