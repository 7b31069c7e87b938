import { startPage } from '../kit/start'
import { sharedRoutes } from '../shared/routes'

/** The administration of an island on a small page; hosts open it at one of its views. */
void startPage([
  { path: '/islanders', name: 'Islanders', component: () => import('./members/Islanders.vue') },
  { path: '/statistic', name: 'Statistic', component: () => import('./Statistic.vue') },
  { path: '/group', name: 'group', component: () => import('./groups/Group.vue') },
  { path: '/group/auth', name: 'groupAuth', component: () => import('./groups/GroupAuth.vue') },
  { path: '/group/color', name: 'groupColor', component: () => import('./groups/GroupColor.vue') },
  { path: '/group/select', name: 'groupSelect', component: () => import('./groups/GroupSelect.vue') },
  { path: '/group/users', name: 'groupUsers', component: () => import('./members/GroupUsers.vue') },
  {
    path: '/group/select-user',
    name: 'groupSelectUser',
    component: () => import('./members/GroupSelectUser.vue'),
  },
  { path: '/group/sort', name: 'groupSort', component: () => import('./order/GroupSort.vue') },
  { path: '/group-sort', name: 'islandGroupSort', component: () => import('./order/IslandGroupSort.vue') },
  { path: '/channel-sort', name: 'channelSort', component: () => import('./order/ChannelSort.vue') },
  { path: '/blocks', name: 'blocks', component: () => import('./blocks/Blocks.vue') },
  { path: '/block-islands', name: 'blockIslands', component: () => import('./blocks/BlockIslands.vue') },
  {
    path: '/block-islands/search-island',
    name: 'searchIsland',
    component: () => import('./blocks/SearchIsland.vue'),
  },
  ...sharedRoutes,
])
