import { spawn, spawnSync } from 'node:child_process'
import { mkdirSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { setTimeout as wait } from 'node:timers/promises'
import { pathToFileURL } from 'node:url'
import { expect, it } from 'vitest'
import { root } from '../desktop/root'
import { inTurn } from './turn.mjs'

it('does one piece of work at a time, and does not wait for a process that has ended', async () => {
  const ended = spawnSync(process.execPath, ['--version']).pid
  mkdirSync(join(root, '.cache'), { recursive: true })
  writeFileSync(join(root, '.cache/turn-test.lock'), String(ended))

  let underWay = 0
  const work = (isGood: boolean) =>
    inTurn('turn-test', async () => {
      expect(++underWay).toBe(1)
      await wait(20)
      underWay--
      if (!isGood) throw new Error('no luck')
    })
  const outcomes = await Promise.allSettled([work(false), work(true), work(true)])
  expect(outcomes.map(({ status }) => status)).toEqual(['rejected', 'fulfilled', 'fulfilled'])
})

it('waits for a process that outlives the one whose turn it is', async () => {
  const longer = spawn(process.execPath, ['-e', 'setTimeout(() => {}, 500)'])
  const script = `
    import { inTurn } from "${pathToFileURL(join(root, 'dev/run/turn.mjs'))}"
    await inTurn('turn-test', async (letOthersWaitFor) => {
      letOthersWaitFor(${longer.pid})
      process.exit()
    })`
  spawnSync(process.execPath, ['--input-type=module', '-e', script])
  await inTurn('turn-test', async () => expect(longer.exitCode).toBe(0))
})
