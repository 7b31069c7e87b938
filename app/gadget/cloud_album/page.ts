import { startPage } from '../kit/start'

/** The pictures and clips that a user has posted from a game console. */
void startPage([
  { path: '/', component: () => import('./Album.vue') },
  { path: '/bind-sns', component: () => import('./Binding.vue') },
])
