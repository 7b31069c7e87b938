/** The ways in which pages share things, for `shareAction` and other sheets. */
import type { BridgeOperations } from '@contract/gadget-bridge'
import { kivo } from '../runtime/bridge'
import { copyText } from '../runtime/feedback'
import { login } from '../runtime/navigation'
import { user } from '../runtime/store'

export interface ShareWay {
  title: string
  /** Of the client's icon folder. */
  icon: string
  /** The sheet stays open until this closes it. */
  act: (close: () => void) => unknown
}

type Params<K extends keyof BridgeOperations> = BridgeOperations[K]['params']

/** A card in a channel that the user picks; `jumpUrl` is the app link behind it. */
export const toIslandChannel = (card: Params<'kivo.shareToIslandChannel'>, title = '转发到群'): ShareWay => ({
  title,
  icon: 'island',
  act: () => (user.user.uid ? kivo.call('kivo.shareToIslandChannel', card) : login()),
})

/** A card of the service's mini-program for a WeChat chat. */
export const toMiniProgram = (
  card: Params<'kivo.shareToWXMiniProgram'>,
  title = '转发给微信朋友',
): ShareWay => ({ title, icon: 'chat', act: () => kivo.call('kivo.shareToWXMiniProgram', card) })

/** A link to a web page for a WeChat chat. */
export const toWechat = (page: Params<'kivo.shareUrlToWXSession'>, title = '转发给微信朋友'): ShareWay => ({
  title,
  icon: 'chat',
  act: () => kivo.call('kivo.shareUrlToWXSession', page),
})

export const toTimeline = (page: Params<'kivo.shareUrlToWXTimeLine'>, title = '朋友圈'): ShareWay => ({
  title,
  icon: 'compass',
  act: () => kivo.call('kivo.shareUrlToWXTimeLine', page),
})

export const toClipboard = (address: string, title = '网页链接'): ShareWay => ({
  title,
  icon: 'link',
  act: () => copyText(address),
})
