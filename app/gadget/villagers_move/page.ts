import { startPage } from '../kit/start'
import { feedsCommentRedirect, feedsDetailRedirect, sharedRoutes } from '../shared/routes'

/** The board of villagers who leave an island or are looked for. */
void startPage(
  [
    { path: '/', name: 'VillagersMoveBoard', component: () => import('./VillagersMoveBoard.vue') },
    {
      path: '/create',
      name: 'create',
      component: () => import('../shared/handbook/HandbookVillagePublishMove.vue'),
      props: { ofBoard: true },
    },
    feedsDetailRedirect,
    feedsCommentRedirect,
    ...sharedRoutes,
  ],
  { showsWay: true },
)
