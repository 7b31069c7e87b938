import { shallowRef } from 'vue'
import { getGadgetEndpoint } from '../api'
import { bus } from '../bus'
import { openers } from '../popups/openers'
import { latest } from '../requests'
import { askQuietly } from '../requests/http'
import { isRefused } from '../requests/outcome'
import { sessionUid } from '../storage'
import type { Id } from '../types'
import { toast } from './feedback'
import { formatParamToUrlSearch } from './query'

export const NOT_OFFERED = '暂不支持该应用'

/** The page comes from the client's own files, whatever host the endpoint names. */
export const showPage = (address: string) =>
  bus.$emit('EVENTBUS_OPEN_GADGET_FRAME', { url: `${location.origin}/gadget/${address}` })

/** The addresses that the service has given, by user and gadget. */
const known = new Map<string, string>()
const keyOf = (gadgetId: Id) => `${sessionUid()} ${gadgetId}`

async function ask(gadgetId: Id): Promise<string> {
  const key = keyOf(gadgetId)
  const { url = '' } = await getGadgetEndpoint({ gadgetId })
  if (url) known.set(key, url)
  else known.delete(key)
  return url
}

/** What was clicked last, while its address is on its way. */
const awaited = shallowRef<{ gadgetId: string; address: Promise<string> }>()
const request = latest()

export const isGadgetAwaited = (gadgetId: Id) => awaited.value?.gadgetId === String(gadgetId)

/** The user has turned to something else: what they clicked before doesn't open any more. */
export function leaveGadget(): void {
  request.cancel()
  awaited.value = undefined
}

/** Gives the address of a gadget's page, or nothing when the user has turned to something else meanwhile. */
export async function gadgetEndpoint(gadgetId: Id): Promise<string | undefined> {
  const last = known.get(keyOf(gadgetId))
  if (last) {
    leaveGadget()
    askQuietly(() => ask(gadgetId)).catch((error) => isRefused(error) && known.delete(keyOf(gadgetId)))
    return last
  }
  // Another click doesn't begin the waiting anew.
  const address = isGadgetAwaited(gadgetId) ? awaited.value!.address : ask(gadgetId)
  awaited.value = { gadgetId: String(gadgetId), address }
  try {
    return (await request.run(() => address))?.value
  } finally {
    if (awaited.value?.address === address) awaited.value = undefined
  }
}

/** Opens a gadget's page at one of its views, the end of the address. Gadgets without a page need the phone app. */
export async function openGadgetView(gadgetId: string, view: string): Promise<void> {
  const url = await gadgetEndpoint(gadgetId)
  if (url === undefined) return
  if (!url) return toast(NOT_OFFERED)
  const [page] = /\w+\.html#\//.exec(url) ?? []
  if (page) showPage(page + view)
  else void openers.downloadApp()
}

/** Opens the view that an app link to a gadget names in its query. */
export const openGadgetLink = (gadgetId: string, { path = '', ...query }: Record<string, string>) =>
  openGadgetView(gadgetId, path + formatParamToUrlSearch(query, path.includes('?') ? '&' : '?'))
