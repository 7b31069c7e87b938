export { default as ChooserButton } from './ChooserButton.vue'
export { default as MemberChooser } from './MemberChooser.vue'
export { default as RoleChooser } from './RoleChooser.vue'
