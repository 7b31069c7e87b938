import { startPage } from '../kit/start'
import {
  feedsCommentRedirect,
  feedsCreateRedirect,
  feedsDetailRedirect,
  sharedRoutes,
} from '../shared/routes'

/** The market where Animal Crossing players offer and look for items. */
void startPage([
  { path: '/', name: 'HandbookExchangeMarket', component: () => import('./HandbookExchangeMarket.vue') },
  feedsDetailRedirect,
  feedsCommentRedirect,
  feedsCreateRedirect,
  ...sharedRoutes,
])
