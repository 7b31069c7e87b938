import { expect, it, vi } from 'vitest'
import { effectScope, shallowRef } from 'vue'
import { ApiError } from '@/core/http'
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

it('saves one change after the other, and takes back only the one that was refused', async () => {
  const sent: string[] = []
  const answers: ((error?: unknown) => void)[] = []
  const { list, change } = useSavedList(
    async () => ({ list: [{ name: 'a' }, { name: 'b' }] }),
    (_islandId, json) => {
      sent.push((JSON.parse(json) as { name: string }[]).map(({ name }) => name).join(''))
      return new Promise((resolve, reject) => answers.push((error) => (error ? reject(error) : resolve(0))))
    },
  )
  await vi.waitFor(() => expect(list.value).toHaveLength(2))
  change(0, 'name', 'A')
  change(1, 'name', 'B')
  await vi.waitFor(() => expect(sent).toEqual(['AB']))
  answers[0]!(new ApiError({ err: new Error('no connection') }))
  await vi.waitFor(() => expect(sent).toEqual(['AB', 'aB']))
  answers[1]!()
  expect(list.value.map(({ name }) => name)).toEqual(['a', 'B'])
})
