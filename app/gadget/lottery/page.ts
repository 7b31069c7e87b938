import { startPage } from '../kit/start'
import { sharedRoutes } from '../shared/routes'
import { getLotteryConfig, updateLotteryConfig } from './api'

/** An island's lotteries: members join while one is open, and the service draws the winners. */
void startPage([
  { path: '/', name: 'Index', component: () => import('./Index.vue') },
  { path: '/create', name: 'Create', component: () => import('./Create.vue') },
  { path: '/detail', name: 'Detail', component: () => import('./Detail.vue') },
  {
    path: '/idgroup',
    name: 'IdGroup',
    component: () => import('../shared/id-group/IdGroup.vue'),
    props: { deed: '抽奖', getConfig: getLotteryConfig, updateConfig: updateLotteryConfig },
  },
  { path: '/edit', name: 'Edit', component: () => import('./LotteryEdit.vue') },
  { path: '/rank', name: 'Rank', component: () => import('./Rank.vue') },
  ...sharedRoutes,
])
