import type { CustomIntroRule } from '@/core/types'
import { startPage } from '../kit/start'

declare module '../runtime/bus' {
  interface PageEvents {
    /** A question for the template, or nothing from somebody who went back. */
    EVENT_BUS_ADD_CUSTOM_RULE: [rule?: CustomIntroRule]
    /** How the section for managers is worded now, or nothing. */
    EVENT_BUS_MODIFY_PRIVATE_RULE: [texts?: Pick<CustomIntroRule, 'question' | 'description'>]
    /** The wizard has opened the system. */
    EVENT_BUS_SHOW_OPEN_SUCCESS: []
  }
}

/** The managers' side of an island's friend cards. Members fill them in and read them in the phone app. */
void startPage(
  [
    { path: '/', name: 'Index', component: () => import('./home/Index.vue') },
    { path: '/create', name: 'Create', component: () => import('./settings/Create.vue') },
    {
      path: '/createCustomRule',
      name: 'CreateCustomRule',
      component: () => import('./forms/CreateCustomRule.vue'),
    },
    {
      path: '/modifyPrivateInfo',
      name: 'ModifyPrivateInfo',
      component: () => import('./forms/ModifyPrivateInfo.vue'),
    },
    { path: '/modelSet', name: 'ModelSet', component: () => import('./settings/ModelSet.vue') },
    {
      path: '/firstInputSet',
      name: 'FirstInputSet',
      component: () => import('./settings/FirstInputSet.vue'),
    },
    { path: '/promotionSet', name: 'PromotionSet', component: () => import('./settings/PromotionSet.vue') },
    { path: '/manage', name: 'Manage', component: () => import('./manage/Manage.vue') },
    {
      path: '/incomeStatistic',
      name: 'IncomeStatistic',
      component: () => import('./manage/IncomeStatistic.vue'),
    },
    { path: '/waitVerify', name: 'WaitVerify', component: () => import('./review/WaitVerify.vue') },
    { path: '/confirmVerify', name: 'ConfirmVerify', component: () => import('./review/ConfirmVerify.vue') },
  ],
  { hasTransitions: true },
)
