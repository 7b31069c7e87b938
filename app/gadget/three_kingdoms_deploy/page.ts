/*
 * Hands startPage the routes of the page: the views for browsing, writing and answering a post,
 * and the pickers under collection. Each component is a function around a dynamic import, so a
 * view's code is not requested before that function is called. The shared routes are spread in
 * last, behind the page's own.
 */
import { startPage } from '../kit/start'
import { sharedRoutes } from '../shared/routes'
import './looks.css'

/** Players of a strategy game record what they own, and others build teams for them from that. */
void startPage([
  { path: '/', name: 'Index', component: () => import('./Index.vue') },
  { path: '/detail', name: 'Detail', component: () => import('./Detail.vue') },
  { path: '/create', name: 'Create', component: () => import('./Create.vue') },
  { path: '/mine', name: 'Mine', component: () => import('./Mine.vue') },
  { path: '/reply', name: 'Reply', component: () => import('./Reply.vue') },
  { path: '/add-deploy', name: 'AddDeploy', component: () => import('./AddDeploy.vue') },
  {
    path: '/select-general',
    name: 'SelectGeneral',
    component: () => import('./collection/SelectGeneral.vue'),
  },
  { path: '/select-tactic', name: 'SelectTactic', component: () => import('./collection/SelectTactic.vue') },
  {
    path: '/select-war-book',
    name: 'SelectWarBook',
    component: () => import('./collection/SelectWarBook.vue'),
  },
  { path: '/select-user', name: 'SelectUser', component: () => import('./collection/SelectUser.vue') },
  ...sharedRoutes,
])
