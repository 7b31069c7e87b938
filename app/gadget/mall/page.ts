import { startPage } from '../kit/start'
import { sharedRoutes } from '../shared/routes'

/** An island's mall: members buy roles and other goods with points or bells, managers sell and deliver. */
void startPage(
  [
    { path: '/', name: 'Index', component: () => import('./goods/Index.vue') },
    { path: '/create', name: 'Create', component: () => import('./manage/Create.vue') },
    { path: '/detail', name: 'Detail', component: () => import('./goods/Detail.vue') },
    { path: '/edit-sort', name: 'EditSort', component: () => import('./manage/EditSort.vue') },
    { path: '/mine', name: 'Mine', component: () => import('./orders/Mine.vue') },
    { path: '/order-manage', name: 'OrderManage', component: () => import('./orders/OrderManage.vue') },
    { path: '/goods-manage', name: 'GoodsManage', component: () => import('./manage/GoodsManage.vue') },
    {
      path: '/select-id-group',
      name: 'selectIdGroup',
      component: () => import('./manage/SelectIdGroup.vue'),
    },
    {
      path: '/select-spec-role',
      name: 'selectSpecRole',
      component: () => import('./manage/SelectSpecRole.vue'),
    },
    { path: '/manage', name: 'Manage', component: () => import('./manage/Manage.vue') },
    ...sharedRoutes,
  ],
  { hasTransitions: true },
)
