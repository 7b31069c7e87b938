import { ref } from 'vue'

/**
 * Whether the island of the address could not be loaded. The channel list finds out; the panes beside it want to know.
 */
export const hasIslandFailed = ref(false)

/** Why the service refuses that island; empty when the service just couldn't be reached. */
export const islandRefusal = ref('')
