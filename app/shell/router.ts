import { createRouter, createWebHashHistory, type RouteRecordRaw } from 'vue-router'

/** Views that are not there yet: the panes that a person can reach say so, the others stay empty. */
const soon = () => import('./ComingSoon.vue')
const later = { render: () => null }

const routes: RouteRecordRaw[] = [
  {
    path: '/channel',
    component: () => import('@/islands/frame/SignedInFrame.vue'),
    children: [
      {
        path: 'discover',
        name: 'ChannelDiscover',
        component: () => import('@/islands/discover/ChannelDiscover.vue'),
      },
      {
        path: ':islandId',
        // The address under which the web site shares islands and their channels.
        alias: '/s/:islandId',
        name: 'shareIsland',
        component: () => import('@/islands/page/Island.vue'),
        children: [
          { path: 'homepage', name: 'islandHomepage', component: soon },
          { path: 'link/:channelId', name: 'linkChannel', component: soon },
          { path: 'gadget/:gadgetId', name: 'islandGadget', component: soon },
          {
            path: ':channelId',
            name: 'shareChannel',
            component: () => import('@/islands/channel/ChannelRoutePage.vue'),
            children: [{ path: ':articleId', name: 'shareArticle', component: later }],
          },
        ],
      },
    ],
  },
  { path: '/i', name: 'islandLanding', component: later },
  { path: '/a', name: 'articleLanding', component: later },
  { path: '/poap/:id', name: 'medalLanding', component: later },
  { path: '/bot/u/:botUid', name: 'botInvitation', component: later },
  {
    path: '/invite',
    name: 'webInvitation',
    component: () => import('@/islands/channel/WebInviteLandingPage.vue'),
  },
  { path: '/gadget', component: () => import('@/islands/channel/GadgetContentPage.vue') },
  { path: '/:rest(.*)*', component: later },
]

export const router = createRouter({ history: createWebHashHistory(), routes })
