/** For views that choose something for another one. */
import { onActivated, onScopeDispose } from 'vue'
import { isNavigationFailure, useRouter, type RouteLocationRaw } from 'vue-router'
import { bus, type PageEvents } from './bus'
import { wayBack } from './navigation'
import { whileShown } from './view'

/**
 * Opens a view that answers with an event and goes back: `const role = await choose({ name: 'Roles' }, 'ROLE_CHOSEN')`.
 * Gives what the event carries, or nothing when the user comes back without a choice. Each opening has one answer.
 */
export function useChooser() {
  const router = useRouter()
  let finish = (_answer?: unknown) => {}

  onActivated(() => finish())
  onScopeDispose(() => finish())

  return function choose<K extends keyof PageEvents>(
    route: RouteLocationRaw,
    event: K,
  ): Promise<PageEvents[K][0] | undefined> {
    finish()
    return new Promise((resolve) => {
      const hear = (...answer: PageEvents[K]) => finish(answer[0])
      bus.$on(event, hear)
      finish = (answer) => {
        finish = () => {}
        bus.$off(event, hear)
        resolve(answer as PageEvents[K][0])
      }
      void router.push(route).then((failure) => isNavigationFailure(failure) && finish())
    })
  }
}

/** For the view that was opened: tells the choice and goes back, once at each showing however often one taps. */
export function useAnswer() {
  let isOpen = false
  whileShown(
    () => (isOpen = true),
    () => (isOpen = false),
  )

  return function answer<K extends keyof PageEvents>(event: K, ...choice: PageEvents[K]): void {
    if (!isOpen) return
    isOpen = false
    bus.$emit(event, ...choice)
    wayBack()()
  }
}
