import { ref } from 'vue'

/**
 * Whether the island of the address could not be loaded. The channel list finds out; the panes beside it want to know.
 */
export const hasIslandFailed = ref(false)
