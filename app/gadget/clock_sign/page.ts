import { startPage } from '../kit/start'
import { sharedRoutes } from '../shared/routes'

/** An island's habits: members clock in once, or once a day. */
void startPage([
  { path: '/', component: () => import('./Index.vue') },
  { path: '/create', name: 'Create', component: () => import('./Create.vue') },
  { path: '/detail', name: 'Detail', component: () => import('./Detail.vue') },
  { path: '/update', name: 'Update', component: () => import('./Update.vue') },
  { path: '/history', name: 'History', component: () => import('./stats/History.vue') },
  { path: '/not-sign', name: 'NotSign', component: () => import('./stats/NotSign.vue') },
  { path: '/filter-result', name: 'FilterResult', component: () => import('./stats/FilterResult.vue') },
  {
    path: '/filter-condition',
    name: 'FilterCondition',
    component: () => import('./stats/FilterCondition.vue'),
  },
  { path: '/auth-index', name: 'AuthIndex', component: () => import('./rights/AuthIndex.vue') },
  {
    path: '/auth-select-user',
    name: 'AuthSelectUser',
    component: () => import('./rights/AuthSelectUser.vue'),
  },
  ...sharedRoutes,
])
