import { beforeEach, expect, it, vi } from 'vitest'
import { apiRequest } from '../runtime/requests'
import * as api from './api'
import { CARD_RULES, NO_PRICE, priceKeyOf } from './card-rules'

const post = vi.spyOn(apiRequest, 'post')
beforeEach(() => post.mockReset().mockResolvedValue({}))
const sent = () => {
  const [path, fields = {}] = post.mock.calls[0]!
  const given = Object.entries(fields).filter(([, value]) => value !== undefined)
  return { path, fields: Object.fromEntries(given) }
}

it('opens a system with every rule as a number and the three switches as they are', async () => {
  const rules = Object.fromEntries(CARD_RULES.map((key) => [key, key !== 'tag']))
  const customIntroJson = [{ id: 'a', question: '喜欢的岛？', description: '', required: false }]
  const stored = { open: 0, popularizeAttr: {}, islandId: 7 }
  await api.openSocialCardConfig({ ...stored, ...rules, customIntroJson, enabledGuide: true })
  expect(sent()).toEqual({
    path: '/kivo/social-card/config/open',
    fields: {
      islandId: 7,
      ...Object.fromEntries(CARD_RULES.map((key) => [key, key === 'tag' ? 0 : 1])),
      customIntroJson: JSON.stringify(customIntroJson),
      enabledGuide: true,
    },
  })
})

it('changes nothing that it is not given, and never the two fixed rules', async () => {
  await api.editSocialCardConfig({ islandId: 7, gender: 0, wechat: 0, height: false, exchangeWechatBell: 0 })
  expect(sent().fields).toEqual({ islandId: 7, height: 0, exchangeWechatBell: 0 })
})

it('gives a reason only to those whom it rejects', async () => {
  const judged = { islandId: 7, auditId: 1, ver: 2, reason: '照片不清晰' }
  await api.actOnAuditCard({ ...judged, passed: true })
  expect(sent().fields).not.toHaveProperty('reason')
  post.mockClear()
  await api.actOnAuditCard({ ...judged, passed: false })
  expect(sent().fields).toEqual({ ...judged, passed: false })
})

it('takes an island without a configuration for a closed one', async () => {
  expect(await api.fetchSocialCardBaseInfo({ islandId: 7 })).toEqual({ config: { open: 0 } })
})

it.each([
  [59_000, 2],
  [12_300, 0],
  [0, NO_PRICE],
  [undefined, NO_PRICE],
])('finds the preset of the price %s: %s', (exchangeWechatBell, key) => {
  expect(priceKeyOf({ exchangeWechatBell })).toBe(key)
})
