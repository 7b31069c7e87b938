export { mayLeave, type MenuPage } from './leaving'
export { default as EscButton } from './EscButton.vue'
export { default as MenuWindow } from './MenuWindow.vue'
export type { MenuGroup, MenuItem, MenuWindowActions } from './menu'
