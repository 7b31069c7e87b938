import { createApp, type App } from 'vue'
import { afterEach, expect, test, vi } from 'vitest'
import { store } from '@/core/store'
import PopupNewAudioDevice from './PopupNewAudioDevice.vue'

const dispatch = vi.spyOn(store, 'dispatch').mockResolvedValue(undefined as never)
const mic = { deviceId: 'm', label: 'Mic' }
const speaker = { deviceId: 's', label: 'Phones' }
const NONE = { micDevice: null, playBackDevice: null }
const { newDevice } = store.state.voice

let app: App
function ask(devices: Partial<typeof newDevice>) {
  store.commit('SET_NEW_DEVICES', { ...NONE, ...devices })
  app = createApp(PopupNewAudioDevice, { newDevice })
  app.mount(document.createElement('div'))
}
const press = (text: string) =>
  [...document.querySelectorAll<HTMLElement>('button, label')]
    .find((item) => item.textContent?.trim() === text)!
    .click()

afterEach(() => {
  app.unmount()
  dispatch.mockClear()
  localStorage.clear()
})

test.each([
  [
    'both',
    undefined,
    { micDevice: mic, playBackDevice: speaker },
    ['SET_PLAY_BACK_DEVICE', 'SET_MIC_DEVICE'],
  ],
  ['one of both', '切换输出', { micDevice: mic, playBackDevice: speaker }, ['SET_PLAY_BACK_DEVICE']],
])('the user takes %s', (_, choice, devices, taken) => {
  ask(devices)
  if (choice) press(choice)
  press('切换到新设备')
  expect(dispatch.mock.calls.map(([name]) => name)).toEqual(taken)
  expect(newDevice).toEqual(NONE)
})

test('whoever wants no more questions gets none', () => {
  ask({ micDevice: mic })
  press('不再提醒')
  store.commit('SET_NEW_DEVICES', { micDevice: mic })
  expect(newDevice).toEqual(NONE)
  expect(dispatch).not.toHaveBeenCalled()
})
