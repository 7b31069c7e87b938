/**
 * Posters: what a page draws as a picture, for people to save and to send. They stand apart since few pages need them.
 */
export { default as KiPoster } from './KiPoster.vue'
export { default as KiQrCode } from './KiQrCode.vue'
export { storeDrawing } from './drawing'
