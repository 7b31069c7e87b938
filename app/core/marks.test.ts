import { expect, test, vi } from 'vitest'
import { ApiError, httpHooks } from './http'
import { useMarks } from './marks'

test('a mark changes at once, sends what it has become, and goes back when it is refused', async () => {
  const toast = vi.spyOn(httpHooks, 'toast').mockImplementation(() => {})
  const change = useMarks<number>()
  const sent: number[] = []
  const answers: ((error?: unknown) => void)[] = []
  let shown = 0
  const set = (to: number) =>
    change('egg', {
      from: shown,
      to,
      show: (count) => (shown = count),
      send: (count) => {
        sent.push(count)
        return new Promise((resolve, reject) => answers.push((error) => (error ? reject(error) : resolve(0))))
      },
    })

  const first = set(1)
  void set(2)
  void set(3)
  expect([shown, sent]).toEqual([3, [1]])
  answers[0]!()
  await vi.waitFor(() => expect(sent).toEqual([1, 3]))
  answers[1]!(new ApiError({ err: new Error('no connection') }))
  await first
  expect(shown).toBe(1)
  expect(toast).toHaveBeenCalledOnce()
})
