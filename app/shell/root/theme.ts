import { THEME_LIST, THEME_SETTING } from '@/core/constants'
import { jsonStorage } from '@/core/storage'

/** Gives the page the theme that the user chose; the dark one is the usual. */
export function initTheme(): void {
  const setting = jsonStorage.get<{ theme?: string }>(THEME_SETTING)
  const theme = setting?.theme === THEME_LIST.LIGHT ? THEME_LIST.LIGHT : THEME_LIST.DARK
  document.body.classList.add(theme)
  if (!setting?.theme) jsonStorage.set(THEME_SETTING, { ...setting, theme })
}
