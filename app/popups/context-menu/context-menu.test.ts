import { createApp } from 'vue'
import { expect, test, vi } from 'vitest'
import { ISLAND_PUNISH_TYPE } from '@/core/constants'
import { registerOpeners } from '@/core/popups/openers'
import { letterOf } from './keys'
import { placeMenu, placeSubMenu } from './menu-position'
import ZuMenuManageMember from './ZuMenuManageMember.vue'

const view = { width: 1300, height: 800 }

test.each([
  ['below and to the right of the pointer', { x: 200, y: 100 }, 300, { left: '200px', top: '100px' }],
  ['still to the right just before the edge', { x: 1139, y: 0 }, 300, { left: '1139px', top: '0px' }],
  ['to the left near the right edge', { x: 1140, y: 0 }, 300, { right: '160px', top: '0px' }],
  ['exactly down to the bottom', { x: 0, y: 500 }, 300, { left: '0px', top: '500px' }],
  ['above the pointer near the bottom', { x: 0, y: 501 }, 300, { left: '0px', top: '201px' }],
  ['30 px below the top when it fits on neither side', { x: 0, y: 450 }, 460, { left: '0px', top: '30px' }],
])('the menu opens %s', (_, pointer, height, position) => {
  expect(placeMenu(pointer, height, view)).toEqual(position)
})

test.each([
  [
    'hangs to the right in the upper left',
    { left: 100, right: 250, top: 300 },
    { left: '250px', top: '300px' },
  ],
  [
    'grows upwards in the lower half',
    { left: 100, right: 250, top: 500 },
    { left: '250px', bottom: '260px' },
  ],
  ['lies to the left in the right half', { left: 700, right: 850, top: 0 }, { right: '600px', top: '0px' }],
])('a sub-menu %s', (_, row, position) => {
  expect(placeSubMenu(row, view)).toEqual({ ...position, maxHeight: '360px' })
})

test('a row answers to its first letter or to the sound of its first character', () => {
  const titles = ['Copy ID', '复制', '删除频道', '推送通知设置', '邀请其他人', '阿', '做', '7 天']
  expect(titles.map(letterOf).join('')).toBe('cfstyaz7')
})

test('somebody is punished in the island that the menu is about, whichever is open', () => {
  const punishmentUser = vi.fn(async () => {})
  registerOpeners({ punishmentUser, toast: async () => {} })
  const data = { islandId: 7, userId: 8 }
  const box = document.createElement('div')
  const app = createApp(ZuMenuManageMember, { item: { data } })
  app.mount(box)
  box.querySelector<HTMLElement>('[title=禁言]')!.click()
  expect(punishmentUser).toHaveBeenCalledWith({ type: ISLAND_PUNISH_TYPE.mute, ...data })
  app.unmount()
})
