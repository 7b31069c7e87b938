import { startPage } from '../kit/start'
import { sharedRoutes } from '../shared/routes'

/** The story of somebody's year in the Animal Crossing community. */
document.title = 'Kivo动森年度回忆'
void startPage([{ path: '/', name: 'Index', component: () => import('./Index.vue') }, ...sharedRoutes])
