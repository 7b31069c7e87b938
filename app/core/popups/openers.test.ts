import { expect, test, vi } from 'vitest'
import { defineComponent } from 'vue'
import { closePopup, isPopupOpen, openers, registerOpeners } from './openers'
import { openPopup } from './popup'

/** A popup that nobody answers. */
const component = {
  default: defineComponent({ emits: { done: (_answer: never) => true }, render: () => null }),
}
const answer = { rejectOnDismiss: true }

test('a second sign-in replaces the first, whose promise rejects', async () => {
  registerOpeners({ login: () => openPopup(async () => component, {}, answer) })
  const first = openers.login()
  const second = openers.login()
  await expect(first).rejects.toThrow('dismissed')
  expect(isPopupOpen('login')).toBe(true)
  closePopup('login')
  await expect(second).rejects.toThrow('dismissed')
  expect(isPopupOpen('login')).toBe(false)
})

test('an upload confirmation refuses a second one and stays open', async () => {
  registerOpeners({ uploadMediaConfirm: () => openPopup(async () => component) })
  void openers.uploadMediaConfirm({ path: 'a' })
  await expect(openers.uploadMediaConfirm({ path: 'b' })).rejects.toThrow('open already')
  expect(isPopupOpen('uploadMediaConfirm')).toBe(true)
})

test('the help dialog opens once, and again after it has gone', () => {
  const open = vi.fn(() => openPopup(async () => component))
  registerOpeners({ dialogHelper: open })
  void openers.dialogHelper({})
  void openers.dialogHelper({})
  expect(open).toHaveBeenCalledTimes(1)
  closePopup('dialogHelper')
  void openers.dialogHelper({})
  expect(open).toHaveBeenCalledTimes(2)
})

test('a popup that nobody has registered rejects and logs its name', async () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {})
  await expect(openers.downloadApp()).rejects.toThrow('downloadApp')
  expect(warn).toHaveBeenCalledWith(expect.stringContaining('downloadApp'))
})
