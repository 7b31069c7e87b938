import { expect, it } from 'vitest'
import { GUIDE_TYPE } from '@/core/constants'
import { isDue, type GuideKey } from './guides'

it('a step begins when the one before is confirmed', () => {
  const keys = Object.keys(GUIDE_TYPE) as GuideKey[]
  const due = (...confirmed: GuideKey[]) => {
    const tips = Object.fromEntries(keys.map((key) => [key, { needToShow: !confirmed.includes(key) }]))
    return keys.filter((key) => isDue(key, tips))
  }
  const [first, second]: GuideKey[][] = [
    ['CREATE_ISLAND', 'BIND_STEAM', 'USER_SETTING'],
    ['CHANNEL_TYPE', 'ISLAND_SETTING'],
  ]
  const always: GuideKey[] = [
    'TEXT_CHANNEL_MSG_CONTEXT_MENU',
    'WELCOME_VOICE_CHANNEL',
    'FEATURE_VOICE_RECORD',
    'FEATURE_ARTICLE_COLLECT',
  ]
  expect(due()).toEqual([...first, ...always])
  expect(due('BIND_STEAM', 'USER_SETTING')).toEqual(['CREATE_ISLAND', ...always])
  expect(due(...first)).toEqual([...second, ...always])
  expect(due(...first, ...second)).toEqual(['TEXT_CHANNEL_SEND_MSG', ...always])
  expect(isDue('CREATE_ISLAND', {})).toBe(false)
})
