import { shallowRef } from 'vue'
import { bus } from '@/core/bus'
import { THEME_LIST, THEME_SETTING } from '@/core/constants'
import { jsonStorage } from '@/core/storage'

/** The theme on show. One listener serves the icons of a whole member list. */
export const theme = shallowRef<string>(
  jsonStorage.get<{ theme?: string }>(THEME_SETTING)?.theme ?? THEME_LIST.DARK,
)
bus.$on('SWITCH_THEME', (name) => (theme.value = name))
