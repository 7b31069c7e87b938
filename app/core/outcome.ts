import { ApiError, httpHooks } from './http'
import type { PointsBill } from './types'

/** Reads what a request leaves behind at the service, such as the newest bills or the user's own comments. */
export type Trace = () => Promise<unknown>

/**
 * The trace that a change of somebody's points leaves: the newest bill that went in this direction, or in any. Bills of
 * points have no number and may be alike, so it is told as often as it stands there.
 */
export function newestBill(bills: PointsBill[], direction?: number): string[] {
  const texts = bills
    .filter((bill) => !direction || bill.direction === direction)
    .map((bill) => JSON.stringify(bill))
  return texts.filter((text) => text === texts[0])
}

const ASK_AGAIN_MS = 2000
/** After this time the button is free again. The user hears of the outcome all the same. */
const PATIENCE_MS = 30_000

const TEXTS = {
  checking: '网络不稳定，正在确认是否成功',
  late: '暂时无法确认是否成功，网络恢复后会告诉你',
  done: '刚才的操作已经成功',
  failed: '刚才的操作没有成功，可以重试',
  unknown: '无法确认是否成功，请先查看记录',
}

const wait = (ms: number) => new Promise<undefined>((done) => setTimeout(done, ms))
const tell = (text: keyof typeof TEXTS) => httpHooks.toast({ message: TEXTS[text] })

/** Nobody knows whether the service has done it. */
const isUnanswered = (error: unknown) => error instanceof ApiError && error.err !== undefined

/** An outcome isn't known yet. Until it is, nothing else that costs something is sent. */
let isOpen = false

/**
 * Asks until the service has answered, and tells of a failure. A request may be slow, so that counts at the second
 * look.
 */
async function isConfirmed(before: string, trace: Trace): Promise<boolean> {
  isOpen = true
  const slow = setTimeout(() => tell('checking'), ASK_AGAIN_MS / 2)
  try {
    for (let looks = 0; ; await wait(ASK_AGAIN_MS)) {
      try {
        if (JSON.stringify(await trace()) !== before) return true
        if (++looks === 2) break
      } catch (error) {
        if (!isUnanswered(error)) throw error
      }
    }
    tell('failed')
  } catch {
    tell('unknown')
  } finally {
    clearTimeout(slow)
    isOpen = false
  }
  return false
}

/**
 * Sends what must not be done twice, such as a payment, and gives whether it is done. When no answer comes, the change
 * of the `trace` tells, and the user hears how it ended. Refusals reject as ever.
 */
export async function sendOnce(request: () => Promise<unknown>, trace: Trace): Promise<boolean> {
  if (isOpen) {
    tell('late')
    return false
  }
  const before = JSON.stringify(await trace())
  try {
    await request()
    return true
  } catch (error) {
    if (!isUnanswered(error)) throw error
  }
  const outcome = isConfirmed(before, trace)
  const isDone = await Promise.race([outcome, wait(PATIENCE_MS)])
  if (isDone !== undefined) return isDone
  tell('late')
  void outcome.then((isDone) => isDone && tell('done'))
  return false
}
