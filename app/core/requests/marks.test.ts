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

test.each([
  ['was done: the mark stays', true, true, []],
  ['was not done: the mark goes back', false, false, ['网络连接失败，请检查网络后重试']],
])('a flip without an answer %s', async (_, isDone, expected, texts) => {
  const told: string[] = []
  vi.spyOn(httpHooks, 'toast').mockImplementation(({ message }) => void told.push(message))
  let stored = false
  let shown = false
  await useMarks<boolean>()(1, {
    from: false,
    to: true,
    show: (is) => (shown = is),
    flip: async () => {
      stored = isDone
      throw new ApiError({ err: new Error('lost') })
    },
    read: async () => stored,
  })
  expect([shown, told]).toEqual([expected, texts])
})

test('a press while nobody knows what the last one did waits for that', async () => {
  vi.useFakeTimers()
  vi.spyOn(httpHooks, 'toast').mockImplementation(() => {})
  const lost = new ApiError({ err: new Error('no connection') })
  const change = useMarks<boolean>()
  let isReachable = false
  let stored = false
  let shown = false
  const flip = vi.fn(async () => {
    stored = !stored
    if (!isReachable) throw lost
  })
  const read = async () => (isReachable ? stored : Promise.reject(lost))
  const press = () => change(1, { from: shown, to: !shown, show: (is) => (shown = is), flip, read })

  const first = press()
  await vi.advanceTimersByTimeAsync(0)
  expect([shown, stored]).toEqual([false, true])
  // The user sees no like and presses again: the like that is there already is what they want.
  void press()
  isReachable = true
  await vi.advanceTimersByTimeAsync(5000)
  await first
  expect([shown, stored, flip.mock.calls.length]).toEqual([true, true, 1])
  vi.useRealTimers()
})
