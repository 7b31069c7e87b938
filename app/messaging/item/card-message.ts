import { laterComponent } from '@/core/page/later'

/** Most channels have no cards, so their code comes with the first one, and is there at once for the others. */
export const CardMessage = laterComponent(() => import('./CardMessage.vue'))
