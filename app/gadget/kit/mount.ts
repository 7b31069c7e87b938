import { createVNode, h, render, type App, type Component } from 'vue'
import { askForPopup } from '@/core/popups/same-press'
import { hashChangeEvent } from '../runtime/router'

let app: App | undefined

/** The page's start names the application whose router, directives and components everything over it shares. */
export const setKitApp = (given: App) => void (app = given)

/**
 * Shows a component at the end of the page body, until the function that this gives is called or the page shows another
 * route. Reactive props may change meanwhile. A double click shows it once.
 */
export function mount(
  load: () => Promise<{ default: Component }>,
  props: Record<string, unknown>,
  /** Hears of the end, whatever brought it. */
  onClosed?: () => void,
): () => void {
  const place = document.body.appendChild(document.createElement('div'))
  const close = hashChangeEvent(() => {
    render(null, place)
    place.remove()
    press.end()
    onClosed?.()
  })
  const press = askForPopup(props, close)
  load().then(
    ({ default: component }) => {
      if (!place.isConnected || press.findFirst(component, close)) return
      const node = createVNode(() => h(component, props))
      node.appContext = app?._context ?? null
      render(node, place)
    },
    (error: unknown) => {
      close()
      throw error
    },
  )
  return close
}
