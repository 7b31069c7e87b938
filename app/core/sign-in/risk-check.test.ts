import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createRiskCheck } from './risk-check'

/** The captcha's page. Its frame never gets into this one, where it would try to load. */
const outside = { postMessage() {} }
Object.defineProperty(HTMLIFrameElement.prototype, 'contentWindow', { value: outside })
HTMLDialogElement.prototype.append = () => {}

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

const say = (data: unknown, source: unknown = outside) =>
  window.dispatchEvent(new MessageEvent('message', { data, source: source as Window }))

test('a captcha that fails or hangs is not to be had; one that shows has time', async () => {
  const check = createRiskCheck('organization')
  const failing = check.ask()
  say({ hasFailed: true })
  expect(await failing).toBe('')
  const hanging = check.ask()
  say({ isLoaded: true })
  await vi.advanceTimersByTimeAsync(10_000)
  expect(await hanging).toBe('')

  const shown = check.ask()
  say({ isReady: true })
  await vi.advanceTimersByTimeAsync(60_000)
  say({ answer: { pass: true, rid: 'from elsewhere' } }, window)
  for (const own of [null, 'a word of its maker']) say(own)
  say({ answer: { pass: true, rid: 'rid' } })
  expect(await shown).toBe('rid')
})

test('who asks again or closes ends what was asked before', async () => {
  const check = createRiskCheck('organization')
  const [first, second] = [check.ask(), check.ask()]
  expect(await first).toBeUndefined()
  expect(document.querySelectorAll('dialog')).toHaveLength(1)
  check.close()
  expect(await second).toBeUndefined()
})
