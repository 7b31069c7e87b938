import { useListener } from '@/core/page/lifetime'
import { viewDepth } from '../../runtime/router'
import { whileShown } from '../../runtime/view'

/** What lies over a view and waits for the user or for the service. */
const OVER_VIEW = 'dialog[open], .loading-mask'
/** What would be lost with the view. Fields in `data-stored` are stored as soon as one leaves them. */
const WRITTEN = ':read-write:not([type=search], [data-stored] *)'

/**
 * Esc goes back as the view's arrow does, unless it belongs to what lies over the view or to what somebody writes: a
 * press beside the field doesn't end that.
 */
export function useBackKey(goBack: () => void): void {
  const written = new Set<HTMLInputElement>()
  let depth = 0
  const isShown = whileShown(
    () => (depth = viewDepth()),
    // Whoever goes on to another view comes back to what they have written.
    () => viewDepth() > depth || written.clear(),
  )
  function write({ target }: Event) {
    const isText = (target as Element).matches(WRITTEN)
    if (isText && isShown()) written.add(target as HTMLInputElement)
  }
  useListener('input', write, { capture: true })
  useListener('keydown', ({ key, repeat, target }) => {
    if (key !== 'Escape' || repeat || !isShown() || document.querySelector(OVER_VIEW)) return
    const hasText = [...written].some(({ isConnected, value }) => isConnected && value)
    if (!hasText && !(target as Element).matches(':read-write')) goBack()
  })
}
