export type { InputEvents, InputProps, MessageEdit } from './types'
export { default as ZuInputWrap } from './ZuInputWrap.vue'
