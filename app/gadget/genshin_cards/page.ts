import { startPage } from '../kit/start'
import { genshinRoutes, sharedRoutes } from '../shared/routes'

/** The card of a Genshin player. */
void startPage([
  { path: '/', name: 'Index', component: () => import('../shared/genshin/GenshinCards.vue') },
  ...genshinRoutes,
  ...sharedRoutes,
])
