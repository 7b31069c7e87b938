import { startPage } from '../kit/start'

/** An island's points: what members earn, spend and give, and the rules that managers set. */
void startPage([
  // Whoever follows an address without a view, or with an unknown one, comes here.
  { path: '/user-home', name: 'UserHome', component: () => import('./home/UserHome.vue') },
  { path: '/setting', name: 'Setting', component: () => import('./settings/Setting.vue') },
  { path: '/open', name: 'Open', component: () => import('./opening/Open.vue') },
  { path: '/select-user', name: 'SelectUser', component: () => import('./home/SelectUser.vue') },
  {
    path: '/select-detailed-type',
    name: 'SelectDetailedType',
    component: () => import('./bills/SelectDetailedType.vue'),
  },
  { path: '/select-channel', name: 'SelectChannel', component: () => import('./settings/SelectChannel.vue') },
  { path: '/transfer', name: 'Transfer', component: () => import('./home/Transfer.vue') },
  { path: '/rank', name: 'Rank', component: () => import('./home/Rank.vue') },
  { path: '/detailed', name: 'Detailed', component: () => import('./bills/Detailed.vue') },
  { path: '/detailed-island', name: 'DetailedIsland', component: () => import('./bills/DetailedIsland.vue') },
  { path: '/setting-invite', name: 'SettingInvite', component: () => import('./settings/SettingInvite.vue') },
  { path: '/setting-sign', name: 'SettingSign', component: () => import('./settings/SettingSign.vue') },
  { path: '/setting-query', name: 'SettingQuery', component: () => import('./settings/SettingQuery.vue') },
  {
    path: '/setting-point-manager',
    name: 'SettingPointManager',
    component: () => import('./settings/SettingPointManager.vue'),
  },
])
