import { expect, it, vi } from 'vitest'
import { createApp, h, nextTick, reactive } from 'vue'
import { directives } from '../directives'
import { MemberChooser, RoleChooser } from '.'

function show(component: object, props: object) {
  const root = document.body.appendChild(document.createElement('div'))
  const shown = reactive({ ...props })
  const app = createApp({ render: () => h(component, shown) })
  for (const [name, directive] of Object.entries(directives)) app.directive(name, directive)
  app.mount(root)
  const rows = () => [...root.querySelectorAll<HTMLElement>('.row')]
  return { root, rows, texts: () => rows().map((row) => row.textContent!.trim()) }
}

it('members are searched once the typing rests, and those who are in can not be added again', async () => {
  vi.useFakeTimers()
  const load = vi.fn(async ({ query }: { query: string }) => ({
    list: query === 'no' ? [] : [1, 2].map((uid) => ({ uid, nickName: `${query}${uid}`, avatarUrl: '' })),
    hasMore: false,
    context: '',
  }))
  const onAdd = vi.fn()
  const chooser = show(MemberChooser, {
    islandId: 7,
    load,
    canAdd: ({ uid }: { uid: number }) => uid !== 1,
    onAdd,
  })
  await vi.advanceTimersByTimeAsync(0)
  chooser.rows().forEach((row) => row.click())
  expect(onAdd.mock.calls.map(([{ uid }]) => uid)).toEqual([2])

  const input = chooser.root.querySelector('input')!
  const type = (text: string) => {
    input.value = text
    input.dispatchEvent(new Event('input'))
    return vi.advanceTimersByTimeAsync(199)
  }
  await type('a')
  await type('ab')
  expect(load).toHaveBeenCalledTimes(1)
  await vi.advanceTimersByTimeAsync(1)
  expect(load).toHaveBeenCalledTimes(2)
  expect(chooser.texts()).toEqual(['ab1', 'ab2'])
  await type('no')
  await vi.advanceTimersByTimeAsync(1)
  expect(chooser.root.textContent).toContain('没找到该成员')
  vi.useRealTimers()
})

it('roles that may not be added are left out', async () => {
  const chosen = reactive(new Set<number>([3]))
  const roles = [1, 2, 3].map((id) => ({ id, title: `role ${id}` }))
  const chooser = show(RoleChooser, {
    roles,
    canAdd: ({ id }: { id: number }) => !chosen.has(id),
    onAdd: ({ id }: { id: number }) => chosen.add(id),
  })
  expect(chooser.texts()).toEqual(['role 1', 'role 2'])
  chooser.rows()[0]!.click()
  await nextTick()
  chooser.rows()[0]!.click()
  await nextTick()
  expect(chooser.root.textContent).toContain('暂无可添加的身份组')
})
