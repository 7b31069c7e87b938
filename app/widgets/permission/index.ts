export { default as AllowedSubjects } from './AllowedSubjects.vue'
export { default as PopupAuthScrollContent } from './PopupAuthScrollContent.vue'
export { default as SteamIdArea } from './SteamIdArea.vue'
