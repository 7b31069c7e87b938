import { beforeEach, expect, it, vi } from 'vitest'
import { registerOpeners } from '@/core/popups/openers'
import { storedStyles } from './styles'

const compileInWorker = vi.hoisted(() => vi.fn())
vi.mock('@/widgets/homepage/source', () => ({ compileInWorker }))

const toast = vi.fn(async () => {})
registerOpeners({ toast })
beforeEach(() => {
  vi.spyOn(console, 'warn').mockImplementation(() => {})
})

it.each(['@IMPORT "a.css";', 'p { top: 0 }\n@plugin "x";'])('refuses %s', async (source) => {
  await expect(storedStyles(source)).rejects.toThrow(/^不支持@(import|plugin)语法$/)
  expect(compileInWorker).not.toHaveBeenCalled()
})

it('keeps what does not compile as it was written, and tells who asks', async () => {
  const broken = 'p { color: @none }'
  compileInWorker.mockRejectedValue(Object.assign(new Error('variable @none is undefined'), { line: 1 }))
  expect(await storedStyles(broken)).toBe(broken)
  expect(toast).not.toHaveBeenCalled()
  await storedStyles(broken, true)
  expect(toast).toHaveBeenCalledWith(
    expect.objectContaining({ message: 'CSS error at line: 1. variable @none is undefined' }),
  )
})
