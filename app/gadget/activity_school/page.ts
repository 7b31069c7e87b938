import { startPage } from '../kit/start'

/** A campaign that is over: colleges competed in how lively their islands were. */
void startPage([{ path: '/', component: () => import('./Index.vue') }])
