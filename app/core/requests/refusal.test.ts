import { expect, test } from 'vitest'
import { registerOpeners, type ToastOptions } from '../popups/openers'
import { markRefused } from './refusal'
import { showRefused } from '../utils/feedback'

test('the user is taken to the first of the refused fields, and each stays marked until it is edited', () => {
  const told: string[] = []
  registerOpeners({ toast: async ({ message }: ToastOptions) => void told.push(message) })
  document.body.innerHTML = `
    <button></button>
    <label class="text-field"><input type="radio"><input value="旧名字"></label>
    <label class="text-field"><textarea></textarea></label>`
  const [name, about] = document.querySelectorAll('.text-field')
  const marked = () => [name, about].map((field) => field!.matches('.invalid'))
  document.querySelector('button')!.focus()

  showRefused(name, '名字已被占用')
  markRefused(about)
  const field = document.activeElement as HTMLInputElement
  expect([told, marked()]).toEqual([['名字已被占用'], [true, true]])
  expect([field.selectionStart, field.selectionEnd]).toEqual([0, 3])

  field.dispatchEvent(new Event('input', { bubbles: true }))
  expect(marked()).toEqual([false, true])
  markRefused(about)
  expect(document.activeElement!.tagName).toBe('TEXTAREA')
})
