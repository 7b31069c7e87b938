import { expect, test } from 'vitest'
import { toSortConfig } from '@/core/channel-groups'
import type { ChannelGroup } from '@/core/types'
import { placeGadget } from './gadget-order'

test.each([
  ['at the end of its group', 7, [[11], [12, 5, 4]]],
  [
    'without a group when that has gone',
    8,
    [
      [11, 4],
      [12, 5],
    ],
  ],
  ['nowhere when it is switched off', undefined, [[11], [12, 5]]],
])('a gadget stands %s', (_, groupId, expected) => {
  const groups = [
    { id: 0, channelList: [{ id: 11 }, { gadgetId: 4, id: 4 }] },
    { id: 7, channelList: [{ id: 12 }, { gadgetId: 4, id: 4 }, { gadgetId: 5, id: 5 }] },
  ] as unknown as ChannelGroup[]
  placeGadget(groups, 4, groupId)
  expect(toSortConfig(groups).list.map(({ list }) => list.map(({ id }) => id))).toEqual(expected)
})
