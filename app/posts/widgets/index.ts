export { default as ZuArticleItemImage } from './ZuArticleItemImage.vue'
export { default as ZuLikeTheme } from './ZuLikeTheme.vue'
