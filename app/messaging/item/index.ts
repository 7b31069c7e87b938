export type { MessageActions, PanelPosition } from './actions'
export * from './message'
export { default as ZuMsgItem } from './ZuMsgItem.vue'
