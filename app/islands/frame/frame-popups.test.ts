import { createApp, defineComponent, h, nextTick, onUnmounted, type App } from 'vue'
import { afterEach, beforeEach, expect, it } from 'vitest'
import { bus } from '@/core/bus'
import { store } from '@/core/store'
import type { Channel } from '@/core/types'
import FramePopups from './FramePopups.vue'

const POPUPS = ['ZuPopupSet', 'ZuPopupAuth', 'ZuPopupResourceManage', 'ZuPopupDigitalMedal']

let app: App
/** The open popups by name, with what they were given. */
const open: Record<string, Record<string, unknown>> = {}

beforeEach(() => {
  app = createApp({ render: () => h(FramePopups, { islandId: 12 }) })
  for (const name of POPUPS) {
    const popup = defineComponent((_, { attrs }) => {
      onUnmounted(() => delete open[name])
      return () => void (open[name] = { ...attrs })
    })
    app.component(name, popup)
  }
  app.mount(document.createElement('div'))
})
afterEach(() => app.unmount())

it('opens a popup with what the event says, afresh each time', async () => {
  bus.$emit('SWITCH_POPUPSET')
  await nextTick()
  expect(open.ZuPopupSet).toMatchObject({ initMenu: 0, initOptions: {} })
  ;(open.ZuPopupSet!.onClose as () => void)()
  await nextTick()
  expect(open).toEqual({})
})

it('opens resource management and closes it with the same event', async () => {
  bus.$emit('SWITCH_RESOURCE_MANAGE', { select: 4 })
  await nextTick()
  expect(open.ZuPopupResourceManage).toMatchObject({ initSelect: 4, options: {} })
  bus.$emit('SWITCH_RESOURCE_MANAGE')
  await nextTick()
  expect(open).toEqual({})
})

it('keeps the medal that an earlier call named', async () => {
  bus.$emit('SWITCH_POPUPDIGITAL', 'detail', 7)
  bus.$emit('SWITCH_POPUPDIGITAL')
  await nextTick()
  expect(open.ZuPopupDigitalMedal).toMatchObject({
    'island-id-props': 12,
    options: { type: 'index', poapId: 7 },
  })
  bus.$emit('SWITCH_POPUPDIGITAL', 'index', '', true)
  await nextTick()
  expect(open).toEqual({})
})

it('takes an edited channel over when it is the open one', async () => {
  const channel = { id: 3, title: 'new' } as Channel
  store.commit('UPDATE_CHANNEL', { id: 3, title: 'old' })
  bus.$emit('SWITCH_POPUPAUTH', { channel: { ...channel, title: 'old' }, type: 3 })
  await nextTick()
  ;(open.ZuPopupAuth!.onUpdateIsland as (edited: Channel) => void)(channel)
  await nextTick()
  expect([store.state.island.channel.title, open.ZuPopupAuth!.channel]).toEqual(['new', channel])
})
