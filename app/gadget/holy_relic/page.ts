import { startPage } from '../kit/start'

/** Tells new players of Genshin what an artifact is worth, and to whom. */
void startPage([{ path: '/', name: 'Index', component: () => import('./Index.vue') }])
