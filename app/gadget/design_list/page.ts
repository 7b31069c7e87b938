import { startPage } from '../kit/start'
import { sharedRoutes } from '../shared/routes'

/** Lists of items with which Animal Crossing players design their islands. */
void startPage([
  { path: '/', name: 'DesignListIndexPage', component: () => import('./DesignListIndexPage.vue') },
  { path: '/detail', name: 'DesignListDetailPage', component: () => import('./DesignListDetailPage.vue') },
  { path: '/create', name: 'DesignListEditPage', component: () => import('./DesignListEditPage.vue') },
  { path: '/tag-list', name: 'DesignListTagPage', component: () => import('./DesignListTagPage.vue') },
  { path: '/search', name: 'DesignListSearchPage', component: () => import('./DesignListSearchPage.vue') },
  ...sharedRoutes,
])
