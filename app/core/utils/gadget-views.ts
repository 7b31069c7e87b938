import { getGadgetEndpoint } from '../api'
import { bus } from '../bus'
import { openers } from '../popups/openers'
import { toast } from './feedback'
import { formatParamToUrlSearch } from './query'

export const NOT_OFFERED = '暂不支持该应用'

/** The page comes from the client's own files, whatever host the endpoint names. */
export const showPage = (address: string) =>
  bus.$emit('EVENTBUS_OPEN_GADGET_FRAME', { url: `${location.origin}/gadget/${address}` })

/** Opens a gadget's page at one of its views, which is the end of the address. Only the phone app has the others. */
export async function openGadgetView(gadgetId: string, view: string): Promise<void> {
  const { url } = await getGadgetEndpoint({ gadgetId })
  if (!url) return toast(NOT_OFFERED)
  const [page] = /\w+\.html#\//.exec(url) ?? []
  if (page) showPage(page + view)
  else void openers.downloadApp()
}

/** Opens the view that an app link to a gadget names in its query. */
export const openGadgetLink = (gadgetId: string, { path = '', ...query }: Record<string, string>) =>
  openGadgetView(gadgetId, path + formatParamToUrlSearch(query, path.includes('?') ? '&' : '?'))
