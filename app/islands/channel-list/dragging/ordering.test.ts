import { expect, test } from 'vitest'
import type { Channel, ChannelGroup } from '@/core/types'
import { keyOf } from '../groups'
import {
  entryPlaceBeside,
  groupPlaceBeside,
  hideHeadersAgain,
  moveEntry,
  moveGroup,
  placeMeant,
  showHiddenHeaders,
} from './ordering'

const VISIBLE = '40'
const channel = (id: number, permission = VISIBLE) => ({ id, title: `频道${id}`, permission }) as Channel
const group = (id: number, channelList: Channel[], isShow = id > 0): ChannelGroup => ({
  id,
  title: id ? `分组${id}` : '',
  channelList,
  isShow,
})

/**
 * Channels 1 and 2 without a group, 3 to 5 and 6 in groups, of which 4 is hidden from the user, and what was left out.
 */
const island = () => [
  group(0, [channel(1), channel(2)]),
  group(10, [channel(3), channel(4, '0'), channel(5)]),
  group(20, [channel(6)]),
  group(-1, []),
]
const written = (groups: ChannelGroup[]) =>
  groups.map(({ id, channelList }) => [id, ...channelList.map(keyOf)].join(' ')).join(' | ')
const START = written(island())

test.each([
  ['in front of another one', '5', { groupId: 10, before: '3' }, '0 1 2 | 10 5 3 4 | 20 6 | -1'],
  ['to the end of its group', '3', { groupId: 10 }, '0 1 2 | 10 4 5 3 | 20 6 | -1'],
  ['into another group', '1', { groupId: 20, before: '6' }, '0 2 | 10 3 4 5 | 20 1 6 | -1'],
  ['nowhere when it is dropped onto itself', '1', { groupId: 0, before: '1' }, START],
  ['nowhere when it is dropped behind itself', '1', { groupId: 0, before: '2' }, START],
])('an entry moves %s, and back', (_, key, place, after) => {
  const groups = island()
  const former = moveEntry(groups, key, place)
  expect(written(groups)).toBe(after)
  if (former) moveEntry(groups, key, former)
  expect(written(groups)).toBe(START)
})

test.each([
  ['in front of another one', 20, { before: 10 }, '0 1 2 | 20 6 | 10 3 4 5 | -1'],
  ['behind another one', 10, { before: -1 }, '0 1 2 | 20 6 | 10 3 4 5 | -1'],
  ['not above the part without a group', 20, { before: 0 }, START],
  ['not below what was left out', 10, {}, START],
  ['never when it is the part without a group', 0, { before: -1 }, START],
])('a group moves %s, and back', (_, id, place, after) => {
  const groups = island()
  const former = moveGroup(groups, id, place)
  expect(written(groups)).toBe(after)
  if (former) moveGroup(groups, id, former)
  expect(written(groups)).toBe(START)
})

test('step by step an entry passes what the user sees, and goes on into the next group', () => {
  const groups = island()
  const step = (key: string, by: -1 | 1) => {
    moveEntry(groups, key, entryPlaceBeside(groups, key, by)!)
    return written(groups)
  }
  expect(step('3', 1)).toBe('0 1 2 | 10 4 5 3 | 20 6 | -1')
  expect(step('3', 1)).toBe('0 1 2 | 10 4 5 | 20 3 6 | -1')
  expect(step('3', -1)).toBe('0 1 2 | 10 4 5 3 | 20 6 | -1')
  expect(step('3', -1)).toBe('0 1 2 | 10 4 3 5 | 20 6 | -1')
  expect(entryPlaceBeside(groups, '1', -1)).toBeUndefined()
  expect(groupPlaceBeside(groups, 10, 1)).toEqual({ before: -1 })
  expect(groupPlaceBeside(groups, 10, -1)).toEqual({ before: 0 })
})

test.each([
  ['down', 'bcXd', 'b', { after: 'c' }],
  ['up', 'aXbc', undefined, { before: 'b' }],
  ['into another group', 'aXb', 'e', { before: 'b' }],
  ['to the end of another group', 'abX', 'e', {}],
])('an entry that went %s is kept beside what it has passed last', (_, keys, next, expected) => {
  expect(placeMeant([...keys], 'X', next)).toEqual(expected)
})

test('the headers of hidden groups show while something is dragged', () => {
  const stillHidden = group(30, [channel(7, '0')], false)
  const emptied = group(40, [], false)
  const filled = group(50, [channel(8, '0'), channel(9)], false)
  const groups = [group(0, [], false), stillHidden, emptied, filled, group(-1, [channel(1)])]
  const shown = () => groups.filter(({ fleetingShow }) => fleetingShow).map(({ id }) => id)
  showHiddenHeaders(groups)
  expect(shown()).toEqual([30, 40, 50, -1])
  hideHeadersAgain(groups)
  expect(shown()).toEqual([40, 50])
})
