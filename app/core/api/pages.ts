import { CODE_TEMPLATE_TYPE } from '../constants'
import { apiClient, path } from '../requests/http'
import { newRow, once, removal } from '../requests/outcome'
import {
  EVERYTHING,
  mayHaveRow,
  type Id,
  type InIsland,
  type NumberedList,
  type NumberedPage,
} from './common'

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
type TemplateFields = InIsland & {
  id?: Id
  name?: string
  css?: string
  html?: string
  js?: string
  /** A `CODE_TEMPLATE_TYPE` value. */
  type: number
}
const storeTemplate = (fields: TemplateFields) => apiClient.post('/island/resource/template/edit', fields)
const createTemplate = /* @__PURE__ */ once(storeTemplate, ({ islandId, name, html, css }) =>
  newRow({
    async read() {
      const { list } = await getTemplateList({ islandId, name, ...EVERYTHING })
      return list.filter((template) => template.name === name)
    },
    detail: ({ id }) => getTemplateInfo({ id }),
    shown: { html, css },
  }),
)
/** Creates a template for posts, or changes the one with the id. The homepage always exists, so it is only changed. */
export const editTemplate = (fields: TemplateFields) =>
  fields.id || fields.type !== CODE_TEMPLATE_TYPE.ARTICLE ? storeTemplate(fields) : createTemplate(fields)
export const deleteTemplate = /* @__PURE__ */ removal(
  ({ id }: InIsland & { id: Id }, options) =>
    apiClient.post('/island/resource/template/delete', { id }, options),
  async ({ islandId, id }) => mayHaveRow(await getTemplateList({ islandId, ...EVERYTHING }), id),
)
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
