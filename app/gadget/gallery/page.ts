import { KiFrame } from '../kit'
import { startPage } from '../kit/start'

/** Every building block of the kit, for whoever makes or changes a page. */
void startPage([
  { path: '/', component: () => import('./Gallery.vue') },
  { path: '/list', component: () => import('./GalleryList.vue') },
  { path: '/empty', component: KiFrame },
  { path: '/detail', component: () => import('./GalleryDetail.vue') },
])
