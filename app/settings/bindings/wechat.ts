import { openPopup } from '@/core/popups/popup'

/** Binds a WeChat account by a scan; gives nothing when the user closes the code. */
export const bindWechat = (action: 'bind' | 'rebind') =>
  openPopup(() => import('./BindWx.vue'), { action }, { rejectOnDismiss: true }).catch(() => undefined)
