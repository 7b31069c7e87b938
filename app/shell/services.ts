import Decimal from 'decimal.js-light'
import type { App } from 'vue'
import { bus } from '@/core/bus'
import { emojiRenderer } from '@/core/messages/emoji'
import { filters, templateFilters } from '@/core/filters'
import { storeUtils } from '@/core/sign-in/mobile-guard'
import { openers, type PopupOpeners } from '@/core/popups/openers'
import { authPermission } from '@/core/permission'
import { report } from '@/core/report'
import { utils } from '@/core/utils'
import { toast } from '@/core/utils/feedback'

const services = {
  $authPermission: authPermission,
  $storeUtils: storeUtils,
  $utils: utils,
  $filters: filters,
  $emojiRenderer: emojiRenderer,
  $report: report,
  $np: Decimal,
  $bus: bus,
  $toast: toast,
  /** An event for the web analytics that may run on the page. */
  $reportBD(category: string, action = 'default', label?: string, command = '_trackEvent') {
    ;(window._hmt ??= []).push([command, category, action, label])
  },
  $copyText: (text: string) => navigator.clipboard.writeText(text),
  /** Opens the post editor; the promise rejects when it is closed without publishing. */
  $publishArticle: (options: Partial<Parameters<PopupOpeners['publishArticle']>[0]>) =>
    openers.publishArticle({
      type: 1,
      islandId: '',
      channelId: '',
      isOwner: false,
      cantQrcode: false,
      ...options,
    }),
  ...templateFilters,
}

/** Gives every component the services under their `$` names. Code of ours imports them. */
export const installServices = (app: App) => void Object.assign(app.config.globalProperties, services)

type Services = typeof services

declare module 'vue' {
  interface ComponentCustomProperties extends Services {}
}

declare global {
  interface Window {
    _hmt?: unknown[][]
  }
}
