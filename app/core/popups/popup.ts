import { createVNode, onScopeDispose, render, type App, type Component, type VNode } from 'vue'
import { bus } from '../bus'
import { returnToTyping } from '../page/focus'
import { endWithOwner, type Owner } from './owner'
import { askForPopup } from './same-press'

let host: App | undefined

/** The bootstrap names the application whose plug-ins, directives and components popups share. */
export const setPopupApp = (app: App) => {
  host = app
}

export interface PopupOptions {
  /** Reject the promise when the user dismisses the popup; otherwise it stays unsettled. */
  rejectOnDismiss?: boolean
  /** Runs once the popup has gone, whatever became of it. */
  onClosed?: () => void
  /** Whose leaving closes the popup: the signed-in user's, unless this says otherwise. */
  owner?: Owner | 'nobody'
}

export interface PopupPromise<T> extends Promise<T> {
  /** Takes the popup away as if the user had dismissed it. */
  close: () => void
  isOpen: () => boolean
}

/** What a component takes, its events among it. */
export type PropsOf<C> = C extends abstract new (...values: never) => { $props: infer P } ? P : object

/** What the opener hands to a popup's component. */
export type PopupProps<C> = Omit<PropsOf<C>, 'onDone' | 'onDismiss'>

/** What the component emits with `done`. */
export type PopupResult<C> =
  PropsOf<C> extends { onDone?: (...result: infer R) => unknown } ? (R extends [] ? void : R[0]) : never

/** Has the compiler refuse names that `P` doesn't have. */
export type NoOthers<G, P> = { [Name in Exclude<keyof G, keyof P>]: never }

/**
 * Mounts a popup on the page body and gives the promise of its result. The component emits `done` with its result,
 * or `dismiss`; both take it away. A double click shows it once, and only the first call gets an answer.
 */
export function openPopup<C extends Component>(
  load: () => Promise<{ default: C }>,
  ...needsNone: object extends PopupProps<C> ? [] : [props: PopupProps<C>]
): PopupPromise<PopupResult<C>>
export function openPopup<C extends Component, G extends PopupProps<C>>(
  load: () => Promise<{ default: C }>,
  props: G & NoOthers<G, PopupProps<C>>,
  options?: PopupOptions,
): PopupPromise<PopupResult<C>>
export function openPopup<T>(
  load: () => Promise<{ default: Component }>,
  props: object = {},
  { rejectOnDismiss = false, onClosed, owner = 'user' }: PopupOptions = {},
): PopupPromise<T> {
  const container = document.createElement('div')
  let closed = false
  let close!: () => void
  let closeFirst: (() => void) | undefined

  const promise = new Promise<T>((resolve, reject) => {
    const remove = () => {
      if (closed) return false
      closed = true
      disown()
      render(null, container)
      container.remove()
      press.end()
      onClosed?.()
      return true
    }
    close = () => {
      if (remove() && rejectOnDismiss) reject(new PopupDismissed())
    }
    const press = askForPopup(props, close)
    const disown = owner === 'nobody' ? () => {} : endWithOwner(close, owner)
    const done = (value: T) => {
      if (remove()) resolve(value)
    }
    load().then(
      ({ default: component }) => {
        if (closed) return
        closeFirst = press.findFirst(component, remove)
        if (closeFirst) return disown()
        const vnode: VNode = createVNode(component, { ...props, onDone: done, onDismiss: close })
        vnode.appContext = host?._context ?? null
        document.body.append(container)
        render(vnode, container)
      },
      (error: unknown) => {
        if (remove()) reject(error)
      },
    )
  })
  return Object.assign(promise, { close: () => (closeFirst ?? close)(), isOpen: () => !closed })
}

/** What the promise of a dismissed popup rejects with, where its opener asks for that. */
export class PopupDismissed extends Error {
  constructor() {
    super('the popup was dismissed')
    this.name = 'PopupDismissed'
  }
}

const escapeStack: (() => void)[] = []
bus.$on('KEY_UP_ESC', () => (escapeStack.at(-1) ?? returnToTyping)())

/** Lets Esc run `close` while the calling component is the newest that asked for it. */
export function useEscape(close: () => void): void {
  const entry = () => close()
  escapeStack.push(entry)
  onScopeDispose(() => {
    const index = escapeStack.indexOf(entry)
    if (index >= 0) escapeStack.splice(index, 1)
  })
}
