import { startPage } from '../kit/start'

const component = () => import('./ChatGpt.vue')

/** A place for what is still to come. The earlier links with their spelling stay good. */
void startPage([
  { path: '/', name: 'ChatGpt', component },
  { path: '/boy', name: 'Boy', component },
  { path: '/gril', name: 'Gril', component },
  { path: '/girl', name: 'Girl', component },
])
