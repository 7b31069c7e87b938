import { startPage } from '../kit/start'

/** An island's activities: people enrol, and managers see who comes. */
void startPage(
  [
    { path: '/', name: 'Index', component: () => import('./Index.vue') },
    { path: '/create', name: 'Create', component: () => import('./create/Create.vue') },
    { path: '/selectPoster', name: 'selectPoster', component: () => import('./create/SelectPoster.vue') },
    { path: '/enrollInfoSet', name: 'enrollInfoSet', component: () => import('./create/EnrollInfoSet.vue') },
    { path: '/selectIdGroup', name: 'selectIdGroup', component: () => import('./create/SelectIdGroup.vue') },
    { path: '/detail', name: 'detail', component: () => import('./Detail.vue') },
    { path: '/poster', name: 'poster', component: () => import('./Poster.vue') },
    { path: '/enrollEntry', name: 'enrollEntry', component: () => import('./enroll/EnrollEntry.vue') },
    { path: '/enrollList', name: 'enrollList', component: () => import('./enroll/EnrollList.vue') },
  ],
  { hasTransitions: true },
)
