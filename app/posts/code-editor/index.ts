import { defineAsyncComponent } from 'vue'

/** Loads the editor when it is first shown. */
export const ZuCodeEditor = defineAsyncComponent(() => import('./ZuCodeEditor.vue'))
