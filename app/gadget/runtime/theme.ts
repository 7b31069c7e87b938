import { ref } from 'vue'
import { THEME_LIST, THEME_SETTING } from '@/core/constants'
import { jsonStorage } from '@/core/storage'

/** How the page looks, for what draws in colours of its own. */
export const themeMode = ref<'night' | 'light'>()

/** Dresses the page as its host looks. */
export function showTheme(mode: 'night' | 'light'): void {
  themeMode.value = mode
  // The control kit's own properties stand on the root element, and need the theme's there.
  for (const { classList } of [document.documentElement, document.body]) {
    classList.toggle(THEME_LIST.DARK, mode === 'night')
    classList.toggle(THEME_LIST.LIGHT, mode !== 'night')
  }
}

/**
 * Before the host has answered, and whenever the client changes its looks, the page goes by what the client keeps. So
 * it doesn't flash at its start.
 */
export function followTheme(): void {
  const follow = () => {
    const { theme } = jsonStorage.get<{ theme?: string }>(THEME_SETTING) ?? {}
    const isDark = theme ? theme === THEME_LIST.DARK : window !== window.parent
    showTheme(isDark ? 'night' : 'light')
  }
  follow()
  addEventListener('storage', ({ key }) => key === THEME_SETTING && follow())
}
