import { startPage } from '../kit/start'

/** Predicts the week's turnip prices in Animal Crossing: one screen, whatever view its address names. */
void startPage([{ path: '/:view(.*)', component: () => import('./TurnipPrices.vue') }])
