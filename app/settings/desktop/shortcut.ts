/** A key press that runs something wherever the user is. */
export interface ShortcutRecord {
  key: string
  keyCode: number
  ctrlKey: boolean
  metaKey: boolean
  shiftKey: boolean
  altKey: boolean
  keyStr?: string
  [field: string]: unknown
}

export const emptyShortcut = (): ShortcutRecord => ({
  key: '',
  keyCode: 0,
  ctrlKey: false,
  metaKey: false,
  shiftKey: false,
  altKey: false,
})

const PUNCTUATION: Record<number, string> = {
  192: '`',
  189: '-',
  187: '=',
  219: '[',
  221: ']',
  220: '\\',
  186: ';',
  222: "'",
  188: ',',
  190: '.',
  191: '/',
}

function keyText({ key, keyCode }: ShortcutRecord): string {
  if (keyCode >= 49 && keyCode <= 90) return String.fromCharCode(keyCode)
  if (keyCode >= 112 && keyCode <= 135) return key
  return PUNCTUATION[keyCode] ?? ''
}

/** The shortcut as people read it and as the host stores it: "Ctrl+Shift+A". */
export function shortcutText(shortcut: ShortcutRecord): string {
  const { altKey, ctrlKey, metaKey, shiftKey } = shortcut
  const modifiers = [metaKey && 'Win+', ctrlKey && 'Ctrl+', shiftKey && 'Shift+', altKey && 'Alt+']
  return modifiers.filter(Boolean).join('') + keyText(shortcut)
}

/** A modifier with a key; either alone would take a key away from everything else. */
export const isValidShortcut = (text: string) => text.includes('+') && !text.endsWith('+')
