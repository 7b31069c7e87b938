import type { PopupPromise } from './popup'

export interface ModalOptions {
  title?: string
  content?: string
  [option: string]: unknown
}

/**
 * Popups that code on the lower floors opens. The shell registers them (`app/shell/openers.ts`); one that is not
 * there yet rejects and logs its name.
 */
export interface PopupOpeners {
  login: () => Promise<void>
  manageMobileBinding: (options: {
    typeName: 'bind' | 'rebind' | 'register'
    registerCode?: string
    needValidate?: boolean
    validateInfo?: unknown
  }) => Promise<unknown>
  popupVerificationRobot: () => Promise<
    { afsSessionId: string; afsToken: string; afsSig: string } | undefined
  >
}

const registered: Partial<PopupOpeners> = {}

export const registerOpeners = (openers: Partial<PopupOpeners>) => void Object.assign(registered, openers)

export const openers = new Proxy({} as PopupOpeners, {
  get: (_, name: keyof PopupOpeners) =>
    registered[name] ??
    (() => {
      console.warn(`the popup "${name}" is not there yet`)
      return Promise.reject(new Error(`the popup "${name}" is not there yet`)) as PopupPromise<never>
    }),
})
