import { apiClient, path, type RequestOptions } from '../requests/http'
import type { Id, InIsland, NumberedList, NumberedPage } from './common'

/** Markup with its styles. */
export type PageSource = { html: string; css: string }

/** What turns a row of a data table into a post. */
export interface PageTemplate extends PageSource {
  id: number
  name: string
  js?: string
}

export const getTemplateList = (fields: InIsland & NumberedPage & { name?: string }) =>
  apiClient.post<NumberedList<PageTemplate>>('/island/resource/template/list', fields)
export const getPresetTemplates = () =>
  apiClient.post<{ list: (PageSource & { name: string; imgUrl?: string })[] }>(
    '/island/resource/template/pre',
  )
export const getTemplateInfo = (fields: { id: Id }) =>
  apiClient.post<PageTemplate>('/island/resource/template/info', fields)
/** Creates a template, or changes the one with the id; `type` is a `CODE_TEMPLATE_TYPE` value. */
export const editTemplate = (
  fields: InIsland & { id?: Id; name?: string; css?: string; html?: string; js?: string; type?: number },
) => apiClient.post('/island/resource/template/edit', fields)
export const deleteTemplate = ({ id }: { id: Id }, options?: RequestOptions) =>
  apiClient.post('/island/resource/template/delete', { id }, options)
/** A template made from the columns of a data table. */
export const genTemplateByTable = ({ islandId, tableId }: InIsland & { tableId: Id }) =>
  apiClient.post<{ template: PageSource }>(path`/page/template/${islandId}/genByTable`, { tableId })
/** Renders a template with one row of a table. */
export const previewTemplate = (fields: InIsland & PageSource & { tableId?: Id; dataId?: Id }) =>
  apiClient.post<PageSource>(path`/page/template/${fields.islandId}/preview`, fields)

// The homepage of an island.
/** The homepage as the service rendered it. */
export const getPageInfo = ({ islandId }: InIsland) =>
  apiClient.post<PageSource>(path`/page/info/${islandId}`)
export const getIslandIndexTemplate = ({ islandId }: InIsland) =>
  apiClient.post<{ template: PageSource & { templateId?: number; name?: string } }>(
    path`/page/template/${islandId}/index`,
  )
export const previewTemplateIndex = (fields: InIsland & PageSource) =>
  apiClient.post<PageSource>(path`/page/template/${fields.islandId}/preview/index`, fields)
export const getOfficialIslandIndexTemplate = () =>
  apiClient.post<PageSource>('/page/template/official/official_island_index')
/** Puts the default homepage back. */
export const recoverTemplateIndex = ({ islandId }: InIsland) =>
  apiClient.post(path`/page/template/${islandId}/recover/index`)
/** Publishes the homepage with these channels, in display order. */
export const createIslandHomePage = ({
  islandId,
  requestJsonData,
}: InIsland & { requestJsonData: { channelId: Id }[] }) =>
  apiClient.post(path`/island/v4/${islandId}/homePage/create`, {
    requestJsonData: JSON.stringify(requestJsonData),
  })
export const getIslandHomePageList = ({ islandId }: InIsland) =>
  apiClient.post<{ list: { channelId: number }[] }>(path`/island/v4/${islandId}/homePage/list`)
