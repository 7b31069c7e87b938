import { createApp, nextTick, type App } from 'vue'
import { createMemoryHistory, createRouter } from 'vue-router'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { bus, type NotificationOptions } from '@/core/bus'
import { navigation, setRouter } from '@/core/page/navigation'
import Island from './Island.vue'

vi.mock('../channel-list/ZuChannelList.vue', () => ({ default: { render: () => null } }))

const view = { render: () => null }
const router = createRouter({
  history: createMemoryHistory(),
  routes: [{ path: '/channel/:islandId/:channelId', component: view }],
})
setRouter(router)

let app: App
const root = document.createElement('div')
const bar = () => root.querySelector('[role=status]')
const buttons = () => [...root.querySelectorAll('button')]

beforeEach(async () => {
  await navigation.push('/channel/12/1')
  app = createApp(Island).use(router).component('SvgIcon', view).component('ZuChatList', view)
  app.mount(root)
})
afterEach(() => app.unmount())

it('asks for the advert again with each change of the island', async () => {
  let count = 0
  bus.$on('FETCH_ADVERT', () => count++)
  const counts: number[] = []
  for (const path of ['12/2', '34/1', 'chat/notice', 'chat/5', '34/1']) {
    await navigation.push(`/channel/${path}`)
    counts.push(count)
  }
  expect(counts).toEqual([0, 1, 2, 2, 3])
})

it.each<[string, NotificationOptions, string[]]>([
  ['stays after its button', { message: 'a', hasBtn: 'go' }, ['pressed', 'shown']],
  ['may close by its button', { message: 'a', hasBtn: 'go', btnClickClose: true }, ['closed', 'hidden']],
  ['closes by its mark', { message: 'a' }, ['closed', 'hidden']],
  ['may have neither', { message: 'a', btnClose: false }, ['shown']],
])('the bar %s', async (_, options, events) => {
  const seen: string[] = []
  bus.$emit('SET_NOTIFICATION', { message: 'older' })
  bus.$emit('SET_NOTIFICATION', {
    ...options,
    btnClick: () => seen.push('pressed'),
    closeClick: () => seen.push('closed'),
  })
  await nextTick()
  expect(bar()?.textContent).toMatch(/^a/)
  buttons()[0]?.click()
  await nextTick()
  seen.push(bar() ? 'shown' : 'hidden')
  expect(seen).toEqual(events)
  bus.$emit('SET_NOTIFICATION', false)
  await nextTick()
  expect(bar()).toBeNull()
})
