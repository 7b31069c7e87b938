import { setTimeout as wait } from 'node:timers/promises'
import { setFlagsFromString } from 'node:v8'
import { runInNewContext } from 'node:vm'
import { expect, test, vi } from 'vitest'
import { joinWorlds } from './page-world'

test('a function that the other world has dropped is let go', async () => {
  setFlagsFromString('--expose-gc')
  const collect = runInNewContext('gc') as () => void
  const window = new EventTarget()
  vi.stubGlobal('addEventListener', window.addEventListener.bind(window))
  vi.stubGlobal('dispatchEvent', window.dispatchEvent.bind(window))

  const heard: ((word: string) => string)[] = []
  const hear = (word: string) => heard.map((answer) => answer(word))
  joinWorlds('secret ', 'there', 'here', [(answer) => void heard.push(answer as (typeof heard)[number])])
  const offered: (() => unknown)[] = []
  const callOther = joinWorlds('secret ', 'here', 'there', offered)
  for (let round = 0; round < 3; round++) callOther(0, (word: string) => `${word} ${round}`)
  expect(hear('round')).toEqual(['round 0', 'round 1', 'round 2'])

  heard.splice(0, 2)
  await vi.waitFor(async () => {
    collect()
    await wait(1)
    expect(Object.keys(offered)).toEqual(['2'])
  })
  expect(hear('round')).toEqual(['round 2'])
  vi.unstubAllGlobals()
})
