import { KiFrame } from '../kit'
import { startPage } from '../kit/start'
import { sharedRoutes } from '../shared/routes'

/** Every building block of the kit, for whoever makes or changes a page. */
void startPage([
  { path: '/', component: () => import('./Gallery.vue') },
  { path: '/list', component: () => import('./GalleryList.vue') },
  { path: '/late', component: () => import('./GalleryLate.vue') },
  { path: '/empty', component: KiFrame },
  { path: '/detail', component: () => import('./GalleryDetail.vue') },
  { path: '/games', component: () => import('./GalleryGames.vue') },
  { path: '/feeds', component: () => import('./GalleryFeeds.vue') },
  { path: '/poster', component: () => import('./GalleryPoster.vue') },
  ...sharedRoutes,
])
