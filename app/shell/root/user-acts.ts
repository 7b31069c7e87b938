import { onScopeDispose, watch } from 'vue'
import { broker } from '@/core/broker'
import { useListener } from '@/core/page/lifetime'
import { store } from '@/core/store'
import { isDesktopClient } from '@/core/utils/environment'

const ACTS = ['pointermove', 'pointerdown', 'wheel', 'keydown'] as const
const TOLD_EVERY = 1000

/** Tells the broker connection when the user does something here, and in a browser that of the other tabs as well. */
export function useUserActs(): void {
  const tabs = isDesktopClient ? undefined : new BroadcastChannel('kivo-acts')
  if (tabs) {
    tabs.onmessage = broker.noteUse$
    onScopeDispose(() => tabs.close())
  }
  let toldAt = -Infinity
  function tell() {
    if (performance.now() - toldAt < TOLD_EVERY) return
    toldAt = performance.now()
    broker.noteUse$()
    tabs?.postMessage(undefined)
  }
  for (const act of ACTS) useListener(act, tell, { capture: true, passive: true })
  watch(
    () => store.state.common.isFocus,
    (isFocus) => isFocus && tell(),
  )
}
