import { defineAsyncComponent } from 'vue'

/** Most channels have no cards, so their code comes with the first one, and is there at once for the others. */
export const CardMessage = defineAsyncComponent(() => import('./CardMessage.vue'))
