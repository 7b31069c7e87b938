import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { ApiError, httpHooks } from './http'
import { newestBill } from './outcome'
import { useRequest } from './requests'

/** What the service has been paid, and whether it can be reached. */
let bills: number[]
let isReachable: boolean
const told: string[] = []
const lost = () => new ApiError({ err: new Error('Network Error') })

const getBills = async () => (isReachable ? [...bills] : Promise.reject(lost()))
const pay = vi.fn(async () => void bills.push(5))
const { run, isBusy } = useRequest()
const press = () => run(pay, { trace: getBills })

beforeEach(() => {
  vi.useFakeTimers()
  vi.spyOn(httpHooks, 'toast').mockImplementation(({ message }) => void told.push(message))
  bills = [1]
  isReachable = true
  told.length = 0
  pay.mockClear()
})
afterEach(() => void vi.useRealTimers())

/** Pays, but the answer gets lost, and with `isCut` the network after it. */
const losing =
  (isDone: boolean, isCut = false) =>
  async () => {
    if (isDone) bills.push(5)
    isReachable = !isCut
    throw lost()
  }

it.each([
  ['done, when the bill says so', true, true, []],
  ['not done, and may be tried again', false, false, ['刚才的操作没有成功，可以重试']],
])('a payment without an answer is %s', async (_, wasDone, expected, texts) => {
  pay.mockImplementationOnce(losing(wasDone))
  const outcome = press()
  await vi.advanceTimersByTimeAsync(5000)
  expect(await outcome).toBe(expected)
  expect(told.filter((text) => !text.includes('正在确认'))).toEqual(texts)
  expect(pay).toHaveBeenCalledOnce()
})

it('is not sent again while nobody knows, and the user hears of it once the service is back', async () => {
  pay.mockImplementationOnce(losing(true, true))
  const outcome = press()
  await vi.advanceTimersByTimeAsync(40_000)
  expect([await outcome, isBusy.value]).toEqual([false, false])
  expect(await press()).toBe(false)
  expect(pay).toHaveBeenCalledOnce()

  isReachable = true
  await vi.advanceTimersByTimeAsync(5000)
  expect(told.at(-1)).toBe('刚才的操作已经成功')
  expect(bills).toEqual([1, 5])
  expect(await press()).toBe(true)
})

it('is not sent when the service is out of reach from the start, and refusals count as ever', async () => {
  isReachable = false
  expect(await press()).toBe(false)
  expect(pay).not.toHaveBeenCalled()

  isReachable = true
  const refusal = { status: -5, message: '余额不足', data: null, isUnexplained: true }
  pay.mockRejectedValueOnce(new ApiError(refusal))
  expect(await press()).toBe(false)
  expect(told).toEqual(['网络连接失败，请检查网络后重试', '余额不足'])
})

it('a transfer is told by the bills that went out, even by one like the last', () => {
  const [received, sent] = [1, 2].map((direction) => ({
    direction,
    amount: 10,
    bizType: 62,
    transTime: '12:30',
  }))
  const before = newestBill([sent!, received!], 2)
  expect(newestBill([received!, sent!, received!], 2)).toEqual(before)
  expect(newestBill([received!, sent!, sent!, received!], 2)).not.toEqual(before)
})
