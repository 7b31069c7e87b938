import { apiClient, type RequestOptions } from '../requests/http'
import type { Flag, IslandGadget } from '../types'
import type { Id, InIsland } from './common'

export const getIslandGadgets = (fields: InIsland, options?: RequestOptions) =>
  apiClient.post<{ list: IslandGadget[] }>('/island/v2/gadgets', fields, options)
export const installGadget = (fields: InIsland & { gadgetId: Id }) =>
  apiClient.post('/island/gadget/install', fields)
export const uninstallGadget = (fields: InIsland & { gadgetId: Id }) =>
  apiClient.post('/island/gadget/uninstall', fields)
/** Every gadget that the service offers, by kind. */
export const getGadgetListV2 = (fields: InIsland) =>
  apiClient.post<{
    list: {
      type: number
      name: string
      gadgetList: { gadgetId: number; gadgetName: string; iconUrl?: string; isInstalled?: Flag }[]
    }[]
  }>('/island/gadgetListV2', fields)
/** The address of a gadget's page; it may be empty. */
export const getGadgetEndpoint = (fields: { gadgetId: Id }) =>
  apiClient.post<{ url: string }>('/island/getGadgetEndpoint', fields)
