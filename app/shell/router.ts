import { createRouter, createWebHashHistory, type RouteRecordRaw } from 'vue-router'
import { toast } from '@/core/utils/feedback'
import { lastPlace } from './last-place'

/** Views that are not there yet: the panes that a person can reach say so, the others stay empty. */
const soon = () => import('./ComingSoon.vue')
const later = { render: () => null }
/** Pages that are not there yet; links lead to them, so they offer the way back. */
const laterPage = () => import('./LaterPage.vue')

const DISCOVER = '/channel/discover'

/** Leads on from an address that names nothing, so that the window is never empty. */
function leaveNowhere(): string {
  toast('该页面不存在，已回到发现页')
  return DISCOVER
}
const nowhere = { component: later, beforeEnter: leaveNowhere }

const routes: RouteRecordRaw[] = [
  { path: '/', redirect: lastPlace },
  {
    path: '/channel',
    component: () => import('@/islands/frame/SignedInFrame.vue'),
    children: [
      { path: '', redirect: DISCOVER },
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
          // The channel list knows with which channel an island opens.
          { path: '', name: 'islandEntrance', redirect: ({ path }) => `${path.replace(/\/$/, '')}/0` },
          { path: 'homepage', name: 'islandHomepage', component: soon },
          {
            path: 'link/:channelId',
            name: 'linkChannel',
            component: () => import('@/islands/framed/LinkChannelPage.vue'),
          },
          {
            path: 'gadget/:gadgetId',
            name: 'islandGadget',
            component: () => import('@/islands/framed/GadgetRoutePage.vue'),
          },
          {
            path: ':channelId',
            name: 'shareChannel',
            component: () => import('@/islands/channel/ChannelRoutePage.vue'),
            children: [{ path: ':articleId', name: 'shareArticle', component: later }],
          },
        ],
      },
      { path: '/i', name: 'islandLanding', component: () => import('@/islands/landing/IslandLanding.vue') },
      { path: '/a', name: 'articleLanding', component: () => import('@/islands/landing/ArticleLanding.vue') },
      {
        path: '/poap/:id',
        name: 'medalLanding',
        component: () => import('@/islands/landing/MedalLanding.vue'),
      },
      { path: '/bot/u/:botUid', name: 'botInvitation', component: laterPage },
    ],
  },
  {
    path: '/invite',
    name: 'webInvitation',
    component: () => import('@/islands/channel/WebInviteLandingPage.vue'),
  },
  {
    path: '/thirdLogin/:kind(qqLogin|qqBind|biliLogin|biliBind|steamBind)',
    name: 'outsideSignIn',
    component: () => import('@/widgets/third-party/CallbackPage.vue'),
  },
  {
    path: '/gadget',
    component: () => import('@/islands/channel/GadgetContentPage.vue'),
    children: [{ ...nowhere, path: '' }],
  },
  { ...nowhere, path: '/:rest(.*)*' },
]

export const router = createRouter({ history: createWebHashHistory(), routes })
