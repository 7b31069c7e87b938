import { startPage } from '../kit/start'

/** Predicts the week's turnip prices in Animal Crossing. */
void startPage([{ path: '/', component: () => import('./TurnipPrices.vue') }])
