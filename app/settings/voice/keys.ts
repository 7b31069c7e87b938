import type { VoiceSettings } from '@/core/types'

export type VoiceKey = 'ButtonSpeak' | 'SwitchSpeak' | 'SwitchMute'

/** The name of a key or of a mouse button, and its code or number; without a name there is none. */
export interface ChosenKey {
  key: string
  keyCode: number
}

/** Only one of the two ways to speak is in use, so they may share a key. */
const APART: Record<VoiceKey, VoiceKey[]> = {
  ButtonSpeak: ['SwitchMute'],
  SwitchSpeak: ['SwitchMute'],
  SwitchMute: ['ButtonSpeak', 'SwitchSpeak'],
}

/** Whether the key does something else already. With Shift a letter has another name and is the same key. */
export const isTaken = (settings: VoiceSettings, role: VoiceKey, { key, keyCode }: ChosenKey): boolean =>
  key !== '' &&
  APART[role].some((other) => {
    const code = settings[`keyCode${other}`]
    return settings[`key${other}`] === key || (code > 0 && code === keyCode)
  })

/** How the global input hook numbers the buttons that a page counts from 0: left, middle, right, back, forward. */
const HOOK_BUTTONS = [1, 3, 2, 4, 5]
export const hookButton = (button: number): number => HOOK_BUTTONS[button] ?? button + 1
