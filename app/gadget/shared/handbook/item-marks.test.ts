import { expect, it } from 'vitest'
import { noteSaving, readMarked } from './item-marks'

it('a list has every mark: those on their way when it is asked for, and those set before it comes', async () => {
  let stored = 0
  const press = async () => {
    await Promise.resolve()
    stored++
  }
  noteSaving(press())
  let reads = 0
  const list = readMarked(async () => {
    const marks = stored
    if (reads++ === 0) noteSaving(press())
    return marks
  })
  expect(await list).toBe(2)
  expect(reads).toBe(2)
})
