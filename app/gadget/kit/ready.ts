import { ref } from 'vue'

/** Whether the host has said who uses the page; views show from then on. */
export const initApp = ref(false)
