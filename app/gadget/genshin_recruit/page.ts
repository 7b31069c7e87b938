import { startPage } from '../kit/start'
import { feedsCommentRedirect, genshinRoutes, sharedRoutes } from '../shared/routes'

/** Genshin players look for others to play with tonight. */
void startPage([
  { path: '/', name: 'Index', component: () => import('./Index.vue') },
  { path: '/create', name: 'Create', component: () => import('./Create.vue') },
  { path: '/detail', name: 'Detail', component: () => import('./Detail.vue') },
  { path: '/update', name: 'Update', component: () => import('./Update.vue') },
  feedsCommentRedirect,
  ...genshinRoutes,
  ...sharedRoutes,
])
