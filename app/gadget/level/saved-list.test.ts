import { expect, it, vi } from 'vitest'
import { effectScope, shallowRef } from 'vue'
import { ApiError } from '@/core/requests/http'
import { useLoad } from '@/core/requests'
import { useSavedList } from './saved-list'

vi.mock('../runtime/feedback', () => ({ toast: () => {} }))
vi.mock('../runtime/view', () => ({
  useViewLoad: (load: (query: object) => Promise<unknown>, onLoaded: (record: unknown) => void) => {
    const view = effectScope().run(() => useLoad(() => load({ islandId: '7' }), onLoaded))!
    void view.reload()
    return { query: shallowRef({ islandId: '7' }), ...view }
  },
}))

const refused = new ApiError({ status: -1, message: '', data: null })

it('saves one change after the other, takes back only what was refused, and keeps what others change', async () => {
  let stored = ['a', 'b', 'c']
  const answers: ((error?: unknown) => void)[] = []
  const { list, change } = useSavedList(
    async () => ({ list: stored.map((name) => ({ name })) }),
    (_islandId, json) =>
      new Promise((resolve, reject) =>
        answers.push((error) => {
          if (error) return reject(error)
          stored = (JSON.parse(json) as { name: string }[]).map(({ name }) => name)
          resolve(0)
        }),
      ),
  )
  const shown = () => list.value.map(({ name }) => name).join('')
  await vi.waitFor(() => expect(shown()).toBe('abc'))
  void change(0, 'name', 'A')
  void change(0, 'name', 'a')
  void change(1, 'name', 'B')
  expect(shown()).toBe('aBc')
  await vi.waitFor(() => expect(answers).toHaveLength(1))
  stored = ['a', 'b', 'C']
  // Of a double click both are refused, and the entry is as it was.
  answers[0]!(refused)
  await vi.waitFor(() => expect(answers).toHaveLength(2))
  answers[1]!(refused)
  await vi.waitFor(() => expect(answers).toHaveLength(3))
  answers[2]!()
  await vi.waitFor(() => expect(stored.join('')).toBe('aBC'))
  await vi.waitFor(() => expect(shown()).toBe('aBC'))
})
