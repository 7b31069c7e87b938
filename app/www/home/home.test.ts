import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { startBanner } from './banner'
import { wakeBird } from './bird'
import { showIslands } from './islands'

beforeEach(() => vi.useFakeTimers())
afterEach(() => vi.useRealTimers())

it('leads the bird from pose to pose while it is clicked, and lets it sing for a while', () => {
  const bird = document.createElement('button')
  wakeBird(bird)
  const poses = Array.from({ length: 6 }, () => {
    bird.click()
    vi.advanceTimersByTime(400)
    return bird.className
  })
  expect(poses).toEqual(['ani-start', 'ani-to', 'ani-to2', 'ani-to3', 'ani-end', 'ani-end'])
  vi.advanceTimersByTime(1599)
  expect(bird.className).toBe('ani-end')
  vi.advanceTimersByTime(1)
  expect(bird.className).toBe('')
  bird.click()
  vi.advanceTimersByTime(500)
  expect(bird.className).toBe('')
})

it('shows the theme of a clicked dot for a whole turn', () => {
  const banner = document.createElement('section')
  banner.innerHTML = '<div class="themes"><button></button><button></button></div>'
  startBanner(banner)
  const isNight = () => banner.classList.contains('night')
  const marked = () => [...banner.querySelectorAll('button')].map((dot) => dot.getAttribute('aria-pressed'))
  vi.advanceTimersByTime(3000)
  expect([isNight(), marked()]).toEqual([true, ['false', 'true']])
  vi.advanceTimersByTime(2900)
  banner.querySelectorAll('button')[1]!.click()
  vi.advanceTimersByTime(2999)
  expect(isNight()).toBe(true)
  vi.advanceTimersByTime(1)
  expect([isNight(), marked()]).toEqual([false, ['true', 'false']])
})

it('shows hostile texts of islands as text, and an island without pictures by its name', async () => {
  document.body.innerHTML = `<ul></ul><template id="island"><li><a><img class="island-banner"><i class="cover"></i>
    <i class="members"><b></b></i><strong></strong><i class="description"></i><i class="game"></i></a></li></template>`
  const list = document.querySelector('ul')!
  const island = { id: 7, defaultChannelId: 71, countMember: 3, typeName: '', description: '' }
  const reply = {
    data: {
      list: [
        { ...island, title: '<img src=x onerror=alert(1)>' },
        { ...island, title: '岛' },
      ],
    },
  }
  const fetch = vi.fn(async (_address: string, _request: RequestInit) => Response.json(reply))
  vi.stubGlobal('fetch', fetch)
  await showIslands('https://api.example', list, String)
  expect([...list.querySelectorAll('strong')].map(({ textContent }) => textContent)).toEqual([
    '<img src=x onerror=alert(1)>',
    '岛',
  ])
  expect([...list.querySelectorAll('.cover')].map(({ textContent }) => textContent)).toEqual(['<i', '岛'])
  expect([list.querySelector('a')!.getAttribute('href'), list.querySelector('img')]).toEqual([
    '/channel/7/71',
    null,
  ])
  expect(String(fetch.mock.calls[0]![1].body)).toBe('clientType=3')

  vi.stubGlobal('fetch', async () => Response.json({ status: -1, data: null }))
  await showIslands('https://api.example', list, String)
  expect(list.children).toHaveLength(2)
})
