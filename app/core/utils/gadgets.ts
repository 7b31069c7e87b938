import { watch } from 'vue'
import { bus } from '../bus'
import { GADGET_ID_ANIMAL_CROSS, GADGET_ID_GENSHIN } from '../constants'
import { navigation } from '../page/navigation'
import type { IslandGadget } from '../types'
import { toast } from './feedback'
import { gadgetEndpoint, leaveGadget, NOT_OFFERED, showPage } from './gadget-views'
import { dealKivoLink } from './links'
import { formatParamToUrlSearch, getStrParamsValueDecode } from './query'
import { versionCompare } from './values'

const PHONE_ONLY_GADGET = 37

/** Gadgets that the phone app shows in views of its own. */
const PAGES: Record<string, string> = {
  'kivolive://myAnimalCrossingPage': '/handbook.html#/animal_cross/cards',
  'kivolive://handbooklist': '/handbook.html#/',
}

/** Opens an island's gadget: an outside web app on its own page, any other in the gadget frame. */
export async function openGadget(
  { gadgetId, islandId = 0, jumpUrl = '' }: Pick<IslandGadget, 'gadgetId' | 'islandId' | 'jumpUrl'>,
  openOutside = false,
): Promise<void> {
  if (gadgetId === PHONE_ONLY_GADGET) return toast(NOT_OFFERED)
  // Links to gadgets don't end with the view: one may come from outside while the client still finds its first view.
  const stopWatching = watch(() => navigation.current, leaveGadget, { flush: 'sync' })
  const url = await gadgetEndpoint(gadgetId).finally(stopWatching)
  if (url === undefined) return

  if (url.includes('/url_redirect')) {
    const { url: page } = getStrParamsValueDecode(url.slice(url.indexOf('?')))
    const path = `/channel/${islandId}/gadget/${gadgetId}`
    if (openOutside) dealKivoLink(page ?? '')
    else if (navigation.current.fullPath !== path) await navigation.push(path)
    return
  }

  const address = PAGES[jumpUrl] ?? url
  if (!address) return toast(NOT_OFFERED)
  const [page] = /\w+\.html#\/[^?]*/.exec(address) ?? []
  if (page) showPage(`${page}?islandId=${islandId}`)
}

interface GadgetBridge {
  call(operation: string, params?: object): Promise<{ status: number; data?: unknown; message?: string }>
}

/** Only a page inside the gadget frame has a bridge; in the client's own window these requests are refused. */
const ask: GadgetBridge['call'] = async (operation, params) => {
  const { $kivo } = globalThis as { $kivo?: GadgetBridge }
  return $kivo ? $kivo.call(operation, params) : { status: -1, message: '暂不支持' }
}

/** Asks the host of a gadget page to open an app link. */
export async function kivoJump(path: string, params: Record<string, unknown> = {}): Promise<void> {
  const query = formatParamToUrlSearch(params, path.includes('?') ? '&' : '?')
  const { status } = await ask('kivo.executeScheme', { scheme: `kivolive://${path}${query}` })
  if (status !== 0) toast('暂不支持')
}

/** Goes back in the history, or closes the gadget page when there is nowhere to go. */
export function routerBack(steps = 1): void {
  const { href } = location
  history.go(-steps)
  setTimeout(() => {
    if (location.href === href) void ask('kivo.closePage')
  }, 100)
}

export const navigateBack = routerBack

export async function isNewerClientVersion(version: string): Promise<boolean> {
  const { status, data } = await ask('kivo.getSystemInfoSync')
  return status === 0 && versionCompare((data as { version?: string } | undefined)?.version, version)
}

const CANCELLED = 2

/** Stores a picture that the phone knows by its path and gives its address; a cancelled choice gives no answer. */
export async function uploadImg(path: string): Promise<string> {
  if (!path || path.includes('http')) return path
  const { status, data, message = '' } = await ask('kivo.uploadFile', { filePath: path, fileType: 'image' })
  if (status === 0) return (data as { url: string }).url
  if (status === CANCELLED) return new Promise(() => {})
  toast(message)
  throw new Error(message)
}

export const navigate = (router: { push: (to: { path: string }) => unknown }, path: string) =>
  router.push({ path })

export const goUserCard = ({ islandId, uid = 0 }: { islandId: number; uid?: number }) =>
  bus.$emit('ROUTER_PUSH_EVENT', { path: '/user/cards', query: { uid, islandId } })

/** Opens a user's card of one game. */
export function goGameCardPage(kind: number, query: Record<string, unknown>): void {
  if (kind === GADGET_ID_ANIMAL_CROSS) void kivoJump('personalPage', { id: query.otherUid })
  else if (kind === GADGET_ID_GENSHIN) bus.$emit('ROUTER_PUSH_EVENT', { name: 'GenshinCards', query })
  else toast('暂不支持该名片')
}
