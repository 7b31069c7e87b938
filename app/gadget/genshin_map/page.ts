import { startPage } from '../kit/start'
import { sharedRoutes } from '../shared/routes'

/** A guide to the world map of Genshin: where things are, and which of them the user has done. */
document.title = 'Kivo原神助手'
void startPage([{ path: '/', name: 'Index', component: () => import('./Index.vue') }, ...sharedRoutes])
