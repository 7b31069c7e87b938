import {
  BRIDGE_STATUS_OK,
  BRIDGE_STATUS_UNSUPPORTED,
  type BridgeEvents,
  type BridgeOperation,
  type BridgeOperations,
  type BridgeReply,
  type BridgeRequest,
} from '@contract/gadget-bridge'
import { isObject } from '@/core/utils/values'
import { bus } from './bus'
import { isMobile } from './platform'

type Params<K extends BridgeOperation> = BridgeOperations[K]['params']
type Reply<K extends BridgeOperation> = BridgeReply<BridgeOperations[K]['reply']>
type Hearer<K extends BridgeOperation> = (reply: Reply<K>) => void

/** The phone app's side of the bridge. */
interface PhoneBridge {
  /** Gives the reply at once for `kivo.getLoginedUserInfoSync`, otherwise to the callback. */
  call(operation: string, params: object, callback: (reply: never) => void): unknown
  register(event: string, handler: (payload: never) => void): void
}

declare global {
  interface Window {
    kivoPhone?: PhoneBridge
    /** The phone app calls it when it is back in front. */
    kivoNotify?: () => void
  }
}

/** Asks the window that shows this page, which answers on a port of the request's own. */
function askFrame<K extends BridgeOperation>(operation: K, params: Params<K> | undefined, hear: Hearer<K>) {
  const { port1, port2 } = new MessageChannel()
  port1.onmessage = ({ data }: MessageEvent<{ data?: string } | null>) => {
    if (data?.data) hear(JSON.parse(data.data) as Reply<K>)
  }
  const request: BridgeRequest = { event: operation, ...(params && { params: JSON.stringify(params) }) }
  window.parent.postMessage(request, location.origin, [port2])
}

function askPhone<K extends BridgeOperation>(operation: K, params: Params<K> | undefined, hear: Hearer<K>) {
  const reply = window.kivoPhone?.call(operation, params ?? {}, hear) as Reply<K> | undefined
  // An app may also give `true` or a text, which says nothing.
  if (isObject(reply) && 'status' in reply) hear(reply)
  // Where nobody is signed in the app says nothing; what the page has stored counts then.
  else if (operation === 'kivo.getLoginedUserInfoSync') hear({ status: BRIDGE_STATUS_OK, data: null })
}

/** A page in a tab of its own has nobody to ask: whoever opens it there sees it as a guest of the phone app would. */
const askNobody = <K extends BridgeOperation>(operation: K, _: Params<K> | undefined, hear: Hearer<K>) =>
  hear({
    status: operation === 'kivo.getLoginedUserInfoSync' ? BRIDGE_STATUS_OK : BRIDGE_STATUS_UNSUPPORTED,
    data: null,
  })

const chooseWay = () => {
  if (isMobile()) return askPhone
  return window.parent === window ? askNobody : askFrame
}

/**
 * Asks whatever shows this page to do something. It never rejects: a refusal has a `status` other than 0. A host that
 * doesn't answer leaves the promise open.
 */
function call<K extends BridgeOperation>(
  operation: K,
  params?: Params<K> | Hearer<K>,
  callback?: Hearer<K>,
): Promise<Reply<K>> {
  const [given, hear] = typeof params === 'function' ? [undefined, params] : [params ?? {}, callback]
  return new Promise((resolve) => {
    const ask = chooseWay()
    ask(operation, given as Params<K> | undefined, (reply) => {
      hear?.(reply)
      resolve(reply)
    })
  })
}

/** Hears what the phone app tells; the client's frame tells nothing. */
const register = <K extends keyof BridgeEvents>(event: K, handler: (payload: BridgeEvents[K]) => void) =>
  window.kivoPhone?.register(event, handler)

export const kivo = { call, register }

if (typeof window !== 'undefined') window.kivoNotify = () => bus.$emit('APP_BACKED_EVENT')
