import { laterComponent } from '@/core/page/later'

/** Loads the editor when it is first shown. */
export const ZuCodeEditor = laterComponent(() => import('./ZuCodeEditor.vue'))
