import { effectScope, onScopeDispose, watch, type EffectScope } from 'vue'
import { useEscape } from '@/core/popup'

/** Lets Esc run `close` while something is open; what was opened last closes first. */
export function useEscapeWhile(isOpen: () => boolean, close: () => void): void {
  let scope: EffectScope | undefined
  const stop = () => scope?.stop()
  watch(isOpen, (open) => {
    stop()
    if (!open) return
    scope = effectScope(true)
    scope.run(() => useEscape(close))
  })
  onScopeDispose(stop)
}
