import { expect, it } from 'vitest'
import { channelStep, withChannelMoves } from './move-channel'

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
  const list = groups(before)
  const made = channelStep(list, group, place, step)
  expect(written(withChannelMoves(list, made ? [made] : []))).toBe(after)
})

it.each([
  ['keeps what another manager has moved', 'ac|bd', -1, 'bac|d'],
  ['goes to the end when it comes from another group and its neighbour has gone', 'd|bc', -1, 'db|c'],
  ['stays when its neighbour has gone', 'cb|d', -1, 'cb|d'],
  ['stays behind the one that it has passed', 'abdc', 1, 'adcb'],
  ['leaves out what has been deleted', 'a|cd', -1, 'a|cd'],
] as const)('a step %s', (_, now, step, after) => {
  const made = channelStep(groups('abc|d'), 0, 1, step)!
  expect(written(withChannelMoves(groups(now), [made]))).toBe(after)
})
