import { expect, test, vi } from 'vitest'
import { registerOpeners, type ModalOutcome } from '@/core/popups/openers'
import { mayLeave } from './leaving'

const refused = () => Promise.reject(new Error('refused'))

test.each<[answer: string, outcome: ModalOutcome, save: () => unknown, leaves: boolean, saves: number]>([
  ['"保存", accepted', { confirm: true }, async () => {}, true, 1],
  ['"保存", refused', { confirm: true }, refused, false, 1],
  ['"直接离开"', { cancel: true }, refused, true, 0],
  ['the question closed', {}, refused, false, 0],
])('an edited page after %s', async (_answer, outcome, save, leaves, saves) => {
  registerOpeners({ modal: async () => outcome })
  const handleSave = vi.fn(save)
  expect(await mayLeave({ hasChange: true, handleSave })).toBe(leaves)
  expect(handleSave).toHaveBeenCalledTimes(saves)
})

test('a page without edits is left without a question', async () => {
  const modal = vi.fn(async () => ({}))
  registerOpeners({ modal })
  expect([await mayLeave({ hasChange: false }), await mayLeave(undefined)]).toEqual([true, true])
  expect(modal).not.toHaveBeenCalled()
})

test('of two pages that are left at once one asks, and a question that is still open keeps nobody', async () => {
  const open = Object.assign(new Promise<ModalOutcome>(() => {}), { close() {}, isOpen: () => true })
  const modal = vi.fn(() => open)
  registerOpeners({ modal })
  void mayLeave({ hasChange: true })
  expect(await mayLeave({ hasChange: true })).toBe(false)
  expect(modal).toHaveBeenCalledTimes(1)
  void mayLeave({ hasChange: true })
  expect(modal).toHaveBeenCalledTimes(2)
})
