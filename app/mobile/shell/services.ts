import dayjs from 'dayjs'
import type { App } from 'vue'
import { Emitter } from '@/core/emitter'
import { getParamsUrl } from '@/core/utils/query'
import { formatTimeStr } from '@/gadget/runtime/utils/times'

const TOAST_TIME = 3000

/** Puts a box on the page, and gives the function that takes it away again. */
function showBox(className: string, ...content: (Node | string)[]): () => void {
  const box = Object.assign(document.createElement('div'), { className, role: 'status' })
  box.append(...content)
  document.body.append(box)
  return () => box.remove()
}

export const page = {
  /** What the pages need to know of the browser. */
  infos(userAgent = typeof navigator === 'undefined' ? '' : navigator.userAgent) {
    return {
      isIOS: /iPhone|iPad|iPod/.test(userAgent),
      isWechat: /MicroMessenger/i.test(userAgent),
      // The app itself; the browser of the same maker calls itself "MQQBrowser".
      isQq: /\bQQ\//.test(userAgent),
    }
  },
}

const services = {
  $utils: { getParamsUrl, page },
  $loading: (text = '加载中') =>
    showBox('loading-mark', Object.assign(document.createElement('span'), { className: 'spinner' }), text),
  $toast: (message: string) => void setTimeout(showBox('toast', message), TOAST_TIME),
  $bus: new Emitter<Record<string, unknown[]>>(),
  $dayjs: dayjs,
  _formatDateTime: formatTimeStr,
}

/** Gives every component of a phone page what its template may reach. */
export const installServices = (app: App) => void Object.assign(app.config.globalProperties, services)
