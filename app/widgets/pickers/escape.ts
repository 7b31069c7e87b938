import { effectScope, onScopeDispose, watch, type EffectScope, type Ref } from 'vue'
import { useEscape } from '@/core/popups/popup'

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

type Part = Readonly<Ref<HTMLElement | null>>

/** The same for a menu at a button, which has the focus again if that was in the menu. */
export function useMenuEscape(isOpen: Ref<boolean>, { button, menu }: { button: Part; menu: Part }): void {
  const close = () => {
    if (menu.value?.contains(document.activeElement)) button.value?.focus()
    isOpen.value = false
  }
  useEscapeWhile(() => isOpen.value, close)
}
