import { expect, it } from 'vitest'
import { moveChannel, placeOf, withChannelMoves } from './move-channel'

const groups = (text: string) =>
  text.split('|').map((names, id) => ({
    id,
    title: '',
    channelList: [...names].map((title) => ({ id: title.charCodeAt(0), title, type: 1 })),
  }))

const written = (list: ReturnType<typeof groups>) =>
  list.map(({ channelList }) => channelList.map(({ title }) => title).join('')).join('|')

it.each([
  ['ab|cd', 0, 0, 1, 'ba|cd'],
  ['ab|cd', 1, 1, -1, 'ab|dc'],
  ['ab|cd', 0, 1, 1, 'a|bcd'],
  ['ab|cd', 1, 0, -1, 'abc|d'],
  ['a||b', 0, 0, 1, '|a|b'],
  ['ab', 0, 0, -1, 'ab'],
  ['ab', 0, 1, 1, 'ab'],
] as const)('%s: the channel at %i, %i moves by %i', (before, group, place, step, after) => {
  const moved = moveChannel(groups(before), group, place, step)
  expect(written(moved)).toBe(after)
})

it.each([
  ['keeps what another manager has moved', 'ac|bd', 'b', 'bac|d'],
  ['puts it at the end when its neighbour has gone', 'c|bd', 'b', 'cb|d'],
  ['leaves out what has been deleted', 'a|cd', 'b', 'a|cd'],
])('%s', (_, now, title, after) => {
  const moved = moveChannel(groups('ab|cd'), 0, 1, -1)
  expect(written(withChannelMoves(groups(now), [placeOf(moved, title.charCodeAt(0))]))).toBe(after)
})
