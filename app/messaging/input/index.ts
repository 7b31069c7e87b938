export type { Lists } from './mention-record'
export type { MessageEdit } from './types'
export { default as ZuInputWrap } from './ZuInputWrap.vue'
