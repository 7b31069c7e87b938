import { apiClient, path, type RequestOptions } from '../http'
import type { Id, InIsland, NumberedList, NumberedPage } from './common'

/** A spreadsheet behind resource channels. */
export interface DataTable {
  id: number
  fileName: string
  fileUrl?: string
  /** A `RESOURCE_IMPORT_STATUS` value. */
  importStatus?: number
  importFailReason?: string
}

export interface ResourceImage {
  id: number
  fileName: string
  fileUrl: string
}

/** A line of the log of actions on an island's resources. */
export interface ResourceAction {
  type: number
  targetType: number
  targetName: string
  createTime: number
  uid: number
  nickName: string
  auditNickName?: string | null
}

/** A resource channel with the table and template that fill it. */
export interface ResourceChannel {
  id: number
  channelName: string
  tableId?: number
  tableName?: string
  itemTemplateId?: number
  templateName?: string
  articleNum?: number
  publishStatus?: number
}

/** Without an id a new file is registered, with one that file is replaced. */
type FileFields = InIsland & { id?: Id; fileName: string; fileUrl?: string }

export const getExcelList = (fields: InIsland & NumberedPage & { fileName?: string }) =>
  apiClient.post<NumberedList<DataTable>>('/island/resource/excel/list', fields)
export const editExcel = (fields: FileFields) =>
  apiClient.post<{ toast?: string }>('/island/resource/excel/edit', fields)
export const deleteExcel = ({ id }: { id: Id }, options?: RequestOptions) =>
  apiClient.post('/island/resource/excel/delete', { id }, options)

/** `parentId` is a folder. */
export const getResourceImgList = (fields: InIsland & NumberedPage & { parentId?: Id; fileName?: string }) =>
  apiClient.post<NumberedList<ResourceImage>>('/island/resource/img/list', fields)
export const editResourceImg = (fields: FileFields) => apiClient.post('/island/resource/img/edit', fields)
export const deleteResourceImg = (fields: { id: Id }) => apiClient.post('/island/resource/img/delete', fields)

export const getResourceActionRecord = (
  fields: InIsland & NumberedPage & { actionType?: Id; targetType?: Id },
) => apiClient.post<NumberedList<ResourceAction>>('/island/resource/action/record', fields)
export const getIslandChannelResources = (fields: InIsland & NumberedPage & { query?: string }) =>
  apiClient.post<NumberedList<ResourceChannel>>(
    path`/island/v4/islands/${fields.islandId}/channel/resources`,
    fields,
  )
