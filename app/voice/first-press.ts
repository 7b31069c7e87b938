import { ref } from 'vue'
import { isDesktopClient } from '@/core/utils/environment'

/** Whether the browser plays nothing yet: it waits for the first press in the page. */
export const isSilenced = ref(!isDesktopClient && navigator.userActivation?.hasBeenActive === false)

if (isSilenced.value) {
  const end = () => void (isSilenced.value = false)
  for (const press of ['click', 'keydown']) window.addEventListener(press, end, { capture: true, once: true })
}
