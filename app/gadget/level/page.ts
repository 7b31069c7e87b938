import { startPage } from '../kit/start'

/** An island's levels: what earns experience, how each level is called, and who stands where. */
void startPage([
  { path: '/', name: 'Index', component: () => import('./Index.vue') },
  { path: '/custom-experience', name: 'CustomExperience', component: () => import('./CustomExperience.vue') },
  { path: '/custom-level', name: 'CustomLevel', component: () => import('./CustomLevel.vue') },
  { path: '/exp-tasks', name: 'ExpTasks', component: () => import('./ExpTasks.vue') },
  { path: '/exp-ranks', name: 'ExpRanks', component: () => import('./ExpRanks.vue') },
  { path: '/exp-rule', name: 'ExpRule', component: () => import('./ExpRule.vue') },
])
