/** Directives for templates: `<input v-model="price" v-input-number="{ decimal: true }" />`. */
export { vInputNumber } from '@/widgets/directives/input-number'
export { vNickColor } from '@/widgets/directives/nick-color'
