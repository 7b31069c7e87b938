import { expect, it } from 'vitest'
import type { VoiceSettings } from '@/core/types'
import { isTaken, type VoiceKey } from './keys'

const settings = {
  keyButtonSpeak: 'F2',
  keyCodeButtonSpeak: 113,
  keySwitchSpeak: 'F3',
  keyCodeSwitchSpeak: 114,
  keySwitchMute: 'm',
  keyCodeSwitchMute: 77,
} as VoiceSettings

it.each<[role: VoiceKey, key: string, keyCode: number, taken: boolean]>([
  ['SwitchSpeak', 'F2', 113, false],
  ['ButtonSpeak', 'F3', 114, false],
  ['SwitchSpeak', 'm', 77, true],
  ['ButtonSpeak', 'M', 77, true],
  ['SwitchMute', 'F2', 113, true],
  ['SwitchMute', 'F3', 114, true],
  ['SwitchMute', 'Mouse2', 2, false],
  ['SwitchMute', '', 0, false],
])('%s may not have %s (%i): %s', (role, key, keyCode, taken) => {
  expect(isTaken(settings, role, { key, keyCode })).toBe(taken)
})
