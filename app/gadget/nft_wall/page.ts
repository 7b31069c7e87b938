import { startPage } from '../kit/start'
import { sharedRoutes } from '../shared/routes'

/** An island's wall of digital collectibles. */
void startPage([
  { path: '/', component: () => import('./Wall.vue') },
  { path: '/project', name: 'Project', component: () => import('./Project.vue') },
  { path: '/detail', name: 'Detail', component: () => import('./Detail.vue') },
  { path: '/setting', name: 'Setting', component: () => import('./Setting.vue') },
  ...sharedRoutes,
])
