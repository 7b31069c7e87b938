export { default as ZuAnimateFold } from './ZuAnimateFold.vue'
export { default as ZuEffectDisleak } from './ZuEffectDisleak.vue'
export { default as ZuLinkControls } from './ZuLinkControls.vue'
export { default as ZuRichText } from './ZuRichText.vue'
