import { startPage } from '../kit/start'
import {
  feedsCommentRedirect,
  feedsCreateRedirect,
  feedsDetailRedirect,
  sharedRoutes,
} from '../shared/routes'

/** An island's circle: what its members post, and the ranking of a past campaign. */
void startPage([
  { path: '/', name: 'index', component: () => import('./CircleIndex.vue') },
  { path: '/switch-anway', name: 'SwitchAnway', component: () => import('./SwitchAnway.vue') },
  feedsDetailRedirect,
  feedsCommentRedirect,
  feedsCreateRedirect,
  ...sharedRoutes,
])
