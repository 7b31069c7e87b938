import { createApp, h, KeepAlive, nextTick, type Component } from 'vue'
import { createMemoryHistory, createRouter, RouterView } from 'vue-router'
import { afterEach, expect, test, vi } from 'vitest'
import { ApiError } from '@/core/requests/http'
import { useLiveLoad } from './live'

type Due = number | undefined
afterEach(() => vi.useRealTimers())

/**
 * Shows a view whose replies follow `script`, an `Error` standing for a failure; gives when it has asked, and whether it
 * has something to show.
 */
async function show(script: (Due | Error)[]) {
  vi.useFakeTimers({ now: 0 })
  const asked: number[] = []
  let hasRecord = () => false
  const View: Component = {
    setup() {
      const { data } = useLiveLoad(
        async () => {
          asked.push(Date.now() / 1000)
          const reply = script.length > 1 ? script.shift() : script[0]
          if (reply instanceof Error) throw reply
          return { due: reply }
        },
        ({ due }) => due,
        { dropsRefused: true },
      )
      hasRecord = () => data.value !== undefined
      return () => null
    },
  }
  const router = createRouter({
    history: createMemoryHistory(),
    routes: [
      { path: '/', component: View },
      { path: '/other', component: { render: () => null } },
    ],
  })
  await router.push('/')
  const slot = ({ Component: page }: { Component: Component }) => h(KeepAlive, null, [h(page)])
  createApp({ render: () => h(RouterView, null, { default: slot }) })
    .use(router)
    .mount(document.body.appendChild(document.createElement('div')))
  await nextTick()
  return {
    asked,
    router,
    hasRecord: () => hasRecord(),
    pass: (seconds: number) => vi.advanceTimersByTimeAsync(seconds * 1000),
  }
}

const LOST = new ApiError({ err: new Error('lost') })
const GONE = new ApiError({ status: -1, message: 'gone', data: undefined })
const WORKING = 0
const OVER = undefined

test.each<[string, (Due | Error)[], number[]]>([
  ['a record that stays is asked for once', [OVER], [0]],
  [
    'a change is asked for when it is due, and until it is there',
    [3000, WORKING, WORKING, OVER],
    [0, 3, 8, 13],
  ],
  ['failures end nothing', [3000, LOST, LOST, OVER], [0, 3, 8, 13]],
  ['a device whose clock is ahead asks no faster', [-1], [0, 5, 10, 15]],
  ['what was never there is not asked for again', [LOST], [0]],
])('%s', async (_, script, times) => {
  const { asked, pass } = await show(script)
  await pass(18)
  expect(asked).toEqual(times)
})

test('a hidden view asks for nothing, and at once when it shows again', async () => {
  const { asked, router, pass } = await show([WORKING])
  await pass(6)
  await router.push('/other')
  await pass(30)
  await router.push('/')
  await pass(6)
  expect(asked).toEqual([0, 5, 36, 41])
})

test('what is refused when the view shows again goes out of sight; later refusals take nothing away', async () => {
  const { router, hasRecord, pass } = await show([3000, GONE, LOST, GONE])
  await pass(4)
  expect(hasRecord()).toBe(true)
  await router.push('/other')
  await router.push('/')
  await pass(1)
  expect(hasRecord()).toBe(true)
  await pass(5)
  expect(hasRecord()).toBe(false)
})
