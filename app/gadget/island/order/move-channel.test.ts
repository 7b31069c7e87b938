import { expect, it } from 'vitest'
import { moveChannel } from './move-channel'

const groups = (text: string) =>
  text.split('|').map((names, id) => ({
    id,
    title: '',
    channelList: [...names].map((title) => ({ id: title.charCodeAt(0), title, type: 1 })),
  }))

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
  expect(moved.map(({ channelList }) => channelList.map(({ title }) => title).join('')).join('|')).toBe(after)
})
