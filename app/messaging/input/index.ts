export type { MessageEdit } from './types'
export { default as ZuInputWrap } from './ZuInputWrap.vue'
