import { expect, test } from 'vitest'
import type { ChannelGroup } from '@/core/types'
import { orderWithGadget } from './gadget-order'

const groups = [
  { id: 0, channelList: [{ id: 11 }, { gadgetId: 4, id: 4 }] },
  { id: 7, channelList: [{ id: 12 }, { gadgetId: 4, id: 4 }, { gadgetId: 5, id: 5 }] },
] as unknown as ChannelGroup[]

test('an added gadget stands at the end of its group, and each entry stands once', () => {
  expect(orderWithGadget(groups, { add: 9, groupId: 7 })).toEqual({
    list: [
      {
        groupId: 0,
        list: [
          { type: 1, id: 11 },
          { type: 2, id: 4 },
        ],
      },
      {
        groupId: 7,
        list: [
          { type: 1, id: 12 },
          { type: 2, id: 5 },
          { type: 2, id: 9 },
        ],
      },
    ],
  })
  expect(orderWithGadget(groups, { add: 9, groupId: 8 })).toBeUndefined()
})

test('a removed gadget leaves every group', () => {
  expect(orderWithGadget(groups, { remove: 4 })).toEqual({
    list: [
      { groupId: 0, list: [{ type: 1, id: 11 }] },
      {
        groupId: 7,
        list: [
          { type: 1, id: 12 },
          { type: 2, id: 5 },
        ],
      },
    ],
  })
})
