import { expect, it } from 'vitest'
import { complain } from './feedback'

it.each([
  ['a text field, which is marked', 'topic', 'TEXTAREA', true],
  ['a row that opens a picker', 'time', 'time', false],
  ['the way to add a picture', 'images', 'add', false],
])('what is wrong with a form leads to %s', (_, field, focused, isMarked) => {
  document.body.innerHTML = `
    <label class="text-field"><textarea data-field="topic"></textarea></label>
    <button id="time" data-field="time"></button>
    <div data-field="images"><button id="add"></button></div>`
  complain({ message: '不能为空', field })
  const { id, tagName } = document.activeElement!
  expect([id || tagName, document.querySelector('.invalid') !== null]).toEqual([focused, isMarked])
  expect(document.querySelector('[role=status]')!.textContent).toBe('不能为空')
})
