import { expect, it } from 'vitest'
import { GAME_LIB_TYPE } from '@/core/constants'
import type { PlayingGameState } from '@/core/store/common'
import { formatPlayingTime, isShownGame, showing } from './shown-game'

const { OFFICIAL, CUSTOM } = GAME_LIB_TYPE
const MINUTE = 60

it.each([
  [4, '刚刚开始'],
  [59.9, '已游玩59分钟'],
  [90, '已游玩1.5小时'],
  [3 * 24 * 60 + 700, '已游玩超过3天'],
  [8 * 24 * 60, '已游玩超过7天'],
])('%d minutes read %s', (minutes, text) => {
  expect(formatPlayingTime(1000, (1000 + minutes * MINUTE) * 1000)).toBe(text)
})

it('tells the service of library games by number, of other programs by name and start', () => {
  const game = { id: 5, title: 'Deep Miner', titleCN: '深空矿工', time: 1700 }
  expect(showing(game, OFFICIAL).request).toEqual({ id: 5, gameName: '深空矿工' })
  expect(showing({ ...game, titleCN: undefined }, CUSTOM).request).toEqual({
    gameName: 'Deep Miner',
    beginTime: 1_700_000,
  })
})

it('keeps the user’s own program 5 apart from game 5 of the library', () => {
  const shown = { showGameId: 5, showGameType: OFFICIAL } as PlayingGameState
  expect([OFFICIAL, CUSTOM].map((kind) => isShownGame(shown, { id: 5 }, kind))).toEqual([true, false])
})
