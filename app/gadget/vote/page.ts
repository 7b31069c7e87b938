import { startPage } from '../kit/start'
import { sharedRoutes } from '../shared/routes'
import { getVoteConfig, updateVoteConfig } from './api'

/** An island's votes: a question, its options, and a time at which the service counts. */
void startPage([
  { path: '/', name: 'Index', component: () => import('./Index.vue') },
  { path: '/create', name: 'Create', component: () => import('./Create.vue') },
  { path: '/detail', name: 'Detail', component: () => import('./Detail.vue') },
  {
    path: '/idgroup',
    name: 'IdGroup',
    component: () => import('../shared/id-group/IdGroup.vue'),
    props: {
      deed: '投票',
      offersVisibility: true,
      getConfig: getVoteConfig,
      updateConfig: updateVoteConfig,
    },
  },
  ...sharedRoutes,
])
