import { createApp, h, KeepAlive, nextTick, type Component } from 'vue'
import { createMemoryHistory, createRouter, RouterView } from 'vue-router'
import { expect, it, vi } from 'vitest'
import { useViewForm } from './view'

it('a form takes one fresh record: none that is late, and none on the way back from a chooser', async () => {
  const answers: ((title: string) => void)[] = []
  let view!: ReturnType<typeof useViewForm<string, { title: string }>>
  const Form: Component = {
    setup() {
      view = useViewForm(
        () => new Promise<string>((answer) => answers.push(answer)),
        (title) => ({ title }),
        ['Chooser'],
      )
      return () => null
    },
  }
  const Other: Component = { render: () => null }
  const router = createRouter({
    history: createMemoryHistory(),
    routes: [
      { path: '/', component: Form },
      { path: '/chooser', name: 'Chooser', component: Other },
      { path: '/other', component: Other },
    ],
  })
  await router.push('/?id=1')
  const pages = { default: ({ Component: shown }: { Component: Component }) => h(KeepAlive, () => h(shown)) }
  createApp({ render: () => h(RouterView, null, pages) })
    .use(router)
    .mount(document.body.appendChild(document.createElement('div')))
  await nextTick()
  const go = async (path: string) => {
    await router.push(path)
    await nextTick()
  }
  const reply = async (place: number, title: string) => {
    answers[place]!(title)
    await vi.waitFor(() => Promise.resolve())
    return view.form.value?.title
  }

  await go('/?id=2')
  expect(await reply(0, 'late')).toBeUndefined()
  expect(await reply(1, 'two')).toBe('two')
  view.form.value!.title = 'typed'
  await go('/chooser')
  await go('/?id=2')
  expect([answers.length, view.form.value?.title]).toEqual([2, 'typed'])
  await go('/other')
  await go('/?id=2')
  expect(view.form.value).toBeUndefined()
  expect(await reply(2, 'fresh')).toBe('fresh')
})
