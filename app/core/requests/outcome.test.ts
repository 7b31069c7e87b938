import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { ApiError, httpHooks } from './http'
import { newAmong, once, removal } from './outcome'
import { useRequest } from '.'

/** What the service has been paid, and whether it can be reached. */
let bills: { id: number; by: string }[]
let isReachable: boolean
const told: string[] = []
const lost = () => new ApiError({ err: new Error('Network Error') })
const CHECKING = '网络不稳定，正在确认是否成功'
const UNKNOWN = '无法确认是否成功，请先查看记录'

const getBills = async () => (isReachable ? bills.filter(({ by }) => by === 'me') : Promise.reject(lost()))
const book = (by = 'me') => bills.push({ id: bills.length, by })
const send = vi.fn(async () => ({ id: book() - 1 }))
const pay = once(send, () => newAmong(getBills, ({ id }) => ({ id })))
const { run, isBusy } = useRequest()
const press = () => run(pay)

beforeEach(() => {
  vi.useFakeTimers()
  vi.spyOn(httpHooks, 'toast').mockImplementation(({ message }) => void told.push(message))
  bills = []
  book()
  isReachable = true
  told.length = 0
  send.mockClear()
})
afterEach(async () => {
  isReachable = true
  await vi.advanceTimersByTimeAsync(200_000)
  vi.useRealTimers()
})

/** Pays after a while, but the answer gets lost, and with `isCut` the network after it. */
const losing =
  (work: () => void, isCut = false) =>
  async () => {
    work()
    isReachable = !isCut
    throw lost()
  }

it('gives the record of what was done when the answer gets lost, and never sends it twice', async () => {
  send.mockImplementationOnce(losing(book))
  expect(await pay()).toEqual({ id: 1 })
  expect(send).toHaveBeenCalledOnce()
  expect(told).toEqual([])
})

it('waits for a service that is slower than its gateway, and takes nobody else for the user', async () => {
  send.mockImplementationOnce(losing(() => setTimeout(book, 8000)))
  const outcome = press()
  book('somebody else')
  await vi.advanceTimersByTimeAsync(9000)
  expect([await outcome, told]).toEqual([true, [CHECKING]])
})

it('never says that it may be pressed again: nobody knows, and the user hears when it shows after all', async () => {
  send.mockImplementationOnce(losing(() => setTimeout(book, 40_000)))
  const outcome = press()
  await vi.advanceTimersByTimeAsync(15_000)
  expect([await outcome, isBusy.value, told]).toEqual([false, false, [CHECKING, UNKNOWN]])
  await vi.advanceTimersByTimeAsync(30_000)
  expect(told.at(-1)).toBe('刚才的操作已经成功')
})

it('lets others pay meanwhile, and doesn’t take theirs for the lost one', async () => {
  send.mockImplementationOnce(losing(() => {}))
  const outcome = press()
  await vi.advanceTimersByTimeAsync(15_000)
  await outcome
  expect(await press()).toBe(true)
  await vi.advanceTimersByTimeAsync(60_000)
  expect(told).toEqual([CHECKING, UNKNOWN])
})

it('tells of an unknown outcome also when a call that was under way beside it ends the search', async () => {
  send.mockImplementationOnce(losing(() => {})).mockImplementationOnce(losing(() => {}))
  const outcomes = [pay(), pay()].map((payment) => payment.catch((error: ApiError) => error.isTold))
  await vi.advanceTimersByTimeAsync(3000)
  expect([await outcomes[0], told]).toEqual([true, [CHECKING, CHECKING, UNKNOWN]])
  await vi.advanceTimersByTimeAsync(15_000)
  expect([await outcomes[1], told.at(-1)]).toEqual([true, UNKNOWN])
})

it('is not sent again while the service is out of reach, and the user hears of it once it is back', async () => {
  send.mockImplementationOnce(losing(book, true))
  const outcome = press()
  await vi.advanceTimersByTimeAsync(40_000)
  expect([await outcome, isBusy.value]).toEqual([false, false])
  expect(await press()).toBe(false)
  expect(send).toHaveBeenCalledOnce()

  isReachable = true
  await vi.advanceTimersByTimeAsync(5000)
  expect(told.at(-1)).toBe('刚才的操作已经成功')
  expect(bills).toHaveLength(2)
  expect(await press()).toBe(true)
})

it('is not sent when the service is out of reach from the start, and refusals count as ever', async () => {
  isReachable = false
  expect(await press()).toBe(false)
  expect(send).not.toHaveBeenCalled()

  isReachable = true
  const refusal = { status: -5, message: '余额不足', data: null, isUnexplained: true }
  send.mockRejectedValueOnce(new ApiError(refusal))
  expect(await press()).toBe(false)
  expect(told).toEqual(['网络连接失败，请检查网络后重试', '余额不足'])
})

it('tells bills without numbers apart, also when the new one is like the last', async () => {
  const rows = [{ amount: 10 }, { amount: 5 }]
  const look = await newAmong(async () => [...rows])
  expect(await look()).toBeUndefined()
  rows.unshift({ amount: 10 })
  expect(await look()).toEqual({ reply: undefined })
})

const refused = new ApiError({ status: -1, message: '', data: null })
it.each([
  ['answered', async () => {}, async () => true, undefined],
  ['lost, and the thing is gone', () => Promise.reject(lost()), () => Promise.reject(refused), undefined],
  ['lost, and the thing is there', () => Promise.reject(lost()), async () => ({}), lost()],
  ['lost with all that follows', () => Promise.reject(lost()), () => Promise.reject(lost()), lost()],
  ['refused', () => Promise.reject(refused), () => Promise.reject(refused), refused],
])('a removal that is %s tells what has become of it', async (_, send, read, error) => {
  const result = await removal(send, read)().catch((reason: unknown) => reason)
  expect(result).toEqual(error)
})
