import { startPage } from '../kit/start'
import { sharedRoutes } from '../shared/routes'

/** The first tasks of each season of a strategy game, and how far the user has come. */
void startPage([
  { path: '/', name: 'Index', component: () => import('./Index.vue') },
  { path: '/detail', name: 'Detail', component: () => import('./Detail.vue') },
  ...sharedRoutes,
])
