/*
 * Starts a page whose single route shows the shared OutsideApp view.
 */
import { startPage } from '../kit/start'

void startPage([{ path: '/', component: () => import('../shared/OutsideApp.vue') }])
