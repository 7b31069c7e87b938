import type { UiohookKey } from 'uiohook-napi'

type KeyName = keyof typeof UiohookKey

/** Windows virtual-key codes by the input hook's key names; letters, digits and F keys are counted below. */
const named: Partial<Record<KeyName, number>> = {
  Backspace: 8,
  Tab: 9,
  Enter: 13,
  CapsLock: 20,
  Escape: 27,
  Space: 32,
  PageUp: 33,
  PageDown: 34,
  End: 35,
  Home: 36,
  ArrowLeft: 37,
  ArrowUp: 38,
  ArrowRight: 39,
  ArrowDown: 40,
  PrintScreen: 44,
  Insert: 45,
  Delete: 46,
  Meta: 91,
  MetaRight: 92,
  NumpadMultiply: 106,
  NumpadAdd: 107,
  NumpadSubtract: 109,
  NumpadDecimal: 110,
  NumpadDivide: 111,
  NumLock: 144,
  ScrollLock: 145,
  Shift: 160,
  ShiftRight: 161,
  Ctrl: 162,
  CtrlRight: 163,
  Alt: 164,
  AltRight: 165,
  Semicolon: 186,
  Equal: 187,
  Comma: 188,
  Minus: 189,
  Period: 190,
  Slash: 191,
  Backquote: 192,
  BracketLeft: 219,
  Backslash: 220,
  BracketRight: 221,
  Quote: 222,
  NumpadEnter: 13,
  NumpadEnd: 35,
  NumpadArrowDown: 40,
  NumpadPageDown: 34,
  NumpadArrowLeft: 37,
  NumpadArrowRight: 39,
  NumpadHome: 36,
  NumpadArrowUp: 38,
  NumpadPageUp: 33,
  NumpadInsert: 45,
  NumpadDelete: 46,
}

function windowsKeyCode(name: string): number | undefined {
  if (/^[A-Z0-9]$/.test(name)) return name.charCodeAt(0)
  const [, kind, number] = /^(F|Numpad)(\d+)$/.exec(name) ?? []
  if (number) return Number(number) + (kind === 'F' ? 111 : 96)
  return named[name as KeyName]
}

/** Windows virtual-key codes by the key codes of the input hook. */
export const windowsKeyCodes = (keys: typeof UiohookKey): Map<number, number> =>
  new Map(
    Object.entries(keys).flatMap(([name, keycode]) => {
      const code = windowsKeyCode(name)
      return code ? [[keycode, code] as const] : []
    }),
  )
