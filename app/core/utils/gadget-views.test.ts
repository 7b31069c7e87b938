import { beforeEach, expect, test, vi } from 'vitest'
import { shallowRef } from 'vue'
import { getGadgetEndpoint } from '../api'
import { bus } from '../bus'
import { setRouter } from '../page/navigation'
import { isGadgetAwaited } from './gadget-views'
import { openGadget } from './gadgets'

vi.mock('../api', async (original) => ({ ...(await original<object>()), getGadgetEndpoint: vi.fn() }))

const currentRoute = shallowRef({ fullPath: '/' })
setRouter({ currentRoute } as never)

const opened: string[] = []
bus.$on('EVENTBUS_OPEN_GADGET_FRAME', ({ url }) => opened.push(/(\w+)\.html/.exec(url)![1]!))

/** The service's answers, which the tests let go one by one. */
const answers = new Map<number, (page: string) => Promise<void>>()
beforeEach(() => {
  opened.length = 0
  vi.mocked(getGadgetEndpoint).mockReset()
  vi.mocked(getGadgetEndpoint).mockImplementation(
    ({ gadgetId }) =>
      new Promise((resolve) =>
        answers.set(Number(gadgetId), async (page) => {
          resolve({ url: page && `https://pages.example/${page}.html#/` })
          await new Promise((done) => setTimeout(done))
        }),
      ),
  )
})
const click = (gadgetId: number) => void openGadget({ gadgetId, islandId: 7 })

test('of several gadgets the one that was clicked last opens, however late the others are', async () => {
  for (const gadgetId of [1, 2, 2]) click(gadgetId)
  expect([1, 2].map(isGadgetAwaited)).toEqual([false, true])
  await answers.get(2)!('vote')
  await answers.get(1)!('lottery')
  expect([opened, isGadgetAwaited(2)]).toEqual([['vote'], false])
  expect(getGadgetEndpoint).toHaveBeenCalledTimes(2)
})

test('whoever has gone elsewhere meanwhile stays there', async () => {
  click(3)
  currentRoute.value = { fullPath: '/elsewhere' }
  expect(isGadgetAwaited(3)).toBe(false)
  await answers.get(3)!('mall')
  expect(opened).toEqual([])
})

test('a known address opens at once, and the next click has the newest one', async () => {
  click(4)
  await answers.get(4)!('level')
  click(4)
  await answers.get(4)!('circle')
  click(4)
  await answers.get(4)!('')
  click(4)
  await answers.get(4)!('mall')
  expect(opened).toEqual(['level', 'level', 'circle', 'mall'])
})
