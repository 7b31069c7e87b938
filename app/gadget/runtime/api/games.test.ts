import { beforeEach, expect, it, vi } from 'vitest'
import { bus } from '../bus'
import { apiRequest } from '../requests'
import {
  callWithHandbookRefresh,
  getGenshinItemList,
  listHandbookBugs,
  listNewestVillagerMoves,
  listVillagers,
  setHandbookEntityCollected,
  setHandbookItemCount,
} from '.'

const post = vi.spyOn(apiRequest, 'post')
beforeEach(() => void post.mockReset().mockResolvedValue({}))

/** As they travel: a field without a value stays out. */
const sent = () => JSON.parse(JSON.stringify(post.mock.calls[0]?.[1])) as object

it.each([
  [() => setHandbookItemCount({ itemId: 7, count: 2 }), { itemId: 7, count: 2, exchangeTag: 0 }],
  [() => listHandbookBugs({ month: '3', fishSize: '大' }), { month: '3' }],
  [() => listVillagers({ name: 'だんご' }), { query: 'だんご', size: 10 }],
  [() => listNewestVillagerMoves({ relatedExchangeId: 901 }), { relatedExchangeId: 901, size: 10 }],
  [() => getGenshinItemList(), { type: 13, size: 10 }],
])('sends what the service wants (%#)', async (call, fields) => {
  await call()
  expect(sent()).toEqual(fields)
})

it('tells the page of a changed handbook, after whoever has changed it', async () => {
  const told: unknown[] = []
  bus.$on('HANDBOOK_COLLECT_REFRESH', (handbook) => told.push(handbook))
  const collect = () => callWithHandbookRefresh(setHandbookEntityCollected, { entityId: 1, status: 1 })
  await collect()
  post.mockResolvedValue({ currentEditHandbook: 'fish' })
  await collect()
  expect(told).toEqual([])
  await vi.waitFor(() => expect(told).toEqual(['fish']))

  const refusal = new Error('refused')
  post.mockRejectedValue(refusal)
  await expect(collect()).rejects.toBe(refusal)
})
