import { createRouter, createWebHashHistory, createWebHistory, type RouteRecordRaw } from 'vue-router'
import { STORAGE_TOKEN } from '@/core/constants'
import { sessionValues } from '@/core/storage'
import { isDesktopClient } from '@/core/utils/environment'
import { toast } from '@/core/utils/feedback'
import ChannelRoutePage from '@/islands/channel/ChannelRoutePage.vue'
import SignedInFrame from '@/islands/frame/SignedInFrame.vue'
import Island from '@/islands/page/Island.vue'

/** Draws nothing: the views around it show what the address names, or lead on from there. */
const blank = { render: () => null }

const DISCOVER = '/channel/discover'

/** Leads on from an address that names nothing, so that the window is never empty. */
function leaveNowhere(): string {
  toast('该页面不存在，已回到发现页')
  return DISCOVER
}
const pageError = () => import('./web/PageError.vue')
const nowhere = isDesktopClient ? { component: blank, beforeEnter: leaveNowhere } : { component: pageError }

/** In a browser the site has a home of its own at its root. */
const HOME = isDesktopClient ? '/' : '/web/'

// Where a signed-in user starts is there at once; other views load when they are opened.
const routes: RouteRecordRaw[] = [
  // The desktop starts here as well, but goes on to where it was left before anything of this page loads.
  { path: HOME, name: 'webHome', component: () => import('./web/WebHome.vue') },
  ...(isDesktopClient ? [] : [{ path: '/', redirect: HOME }]),
  { path: '/about-us', name: 'aboutUs', component: () => import('./web/AboutUs.vue') },
  {
    path: '/channel',
    component: SignedInFrame,
    children: [
      { path: '', redirect: DISCOVER },
      {
        path: 'discover',
        name: 'ChannelDiscover',
        component: () => import('@/islands/discover/ChannelDiscover.vue'),
      },
      {
        // Private chats take the place of an island.
        path: ':islandId(\\d+|chat)',
        // The address under which the web site shares islands and their channels.
        alias: '/s/:islandId(\\d+|chat)',
        name: 'shareIsland',
        component: Island,
        children: [
          // The channel list knows with which channel an island opens.
          { path: '', name: 'islandEntrance', redirect: ({ path }) => `${path.replace(/\/$/, '')}/0` },
          {
            path: 'homepage',
            name: 'islandHomepage',
            component: () => import('@/posts/homepage/IslandHomepagePage.vue'),
          },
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
            component: ChannelRoutePage,
            children: [{ path: ':articleId', name: 'shareArticle', component: blank }],
          },
        ],
      },
      { path: '/i', name: 'islandLanding', component: () => import('@/islands/landing/IslandLanding.vue') },
      {
        path: '/article/:articleId',
        name: 'articlePage',
        component: () => import('@/posts/article/ArticleIdDetail.vue'),
      },
      { path: '/a', name: 'articleLanding', component: () => import('@/islands/landing/ArticleLanding.vue') },
      {
        path: '/poap/:id',
        name: 'medalLanding',
        component: () => import('@/islands/landing/MedalLanding.vue'),
      },
      {
        path: '/bot/u/:botUid',
        name: 'botInvitation',
        component: () => import('@/profiles/BotInviteJoin.vue'),
        props: true,
      },
      { path: 'error', name: 'viewError', component: pageError },
    ],
  },
  // Guests read it without being asked to sign in.
  { path: '/error', name: 'pageError', component: pageError },
  {
    path: '/invite',
    name: 'webInvitation',
    component: () => import('@/islands/channel/WebInviteLandingPage.vue'),
  },
  {
    path: '/thirdLogin/:kind(qqLogin|qqBind|biliLogin|biliBind|steamBind)',
    name: 'outsideSignIn',
    component: () => import('@/sign-in/CallbackPage.vue'),
  },
  {
    path: '/gadget',
    component: () => import('@/islands/channel/GadgetContentPage.vue'),
    children: [{ ...nowhere, path: '' }],
  },
  { ...nowhere, path: '/:rest(.*)*' },
]

const history = isDesktopClient ? createWebHashHistory() : createWebHistory()
export const router = createRouter({ history, routes })

if (!isDesktopClient) {
  // Older links name the view in the fragment of the home.
  router.beforeEach(({ fullPath }) => /^\/web\/#(\/.*)/.exec(fullPath)?.[1])
}

/** A view whose files can't be loaded leaves this page in its place, and the way to the others. */
router.onError((_error, { name }) => {
  if (name === 'pageError' || name === 'viewError') return
  // In a browser its files may be out of reach as well.
  router.replace(sessionValues().getItem(STORAGE_TOKEN) ? '/channel/error' : '/error').catch(() => {})
})
