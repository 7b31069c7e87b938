import { startPage } from '../kit/start'
import { sharedRoutes } from '../shared/routes'

/** The Animal Crossing handbook: what there is in the game, and what of it the user has. */
void startPage([
  { path: '/', name: 'HandbookOverview', component: () => import('./HandbookOverview.vue') },
  ...sharedRoutes,
])
