import { expect, test } from 'vitest'
import { emptyShortcut, isValidShortcut, shortcutText } from './shortcut'

test.each([
  [{ ctrlKey: true, shiftKey: true, keyCode: 65 }, 'Ctrl+Shift+A', true],
  [{ altKey: true, keyCode: 116, key: 'F5' }, 'Alt+F5', true],
  [{ metaKey: true, keyCode: 192 }, 'Win+`', true],
  [{ ctrlKey: true, keyCode: 48 }, 'Ctrl+', false],
  [{ ctrlKey: true, keyCode: 17, key: 'Control' }, 'Ctrl+', false],
  [{ keyCode: 65 }, 'A', false],
])('%o reads %s', (pressed, text, isValid) => {
  const said = shortcutText({ ...emptyShortcut(), ...pressed })
  expect([said, isValidShortcut(said)]).toEqual([text, isValid])
})
