import { expect, it } from 'vitest'
import type { Goods, MallInfo } from '../api'
import { offerOf } from './offer'

const GOODS = { state: 1, payType: 1, inventory: -1, buyLimit: 0, launchTime: '2026-05-01 20:00' }
const OPEN = { pointsFeatureOpen: true, businessAllow: true }
const holder = (...ids: number[]) => ({ roles: ids.map((id) => ({ id, title: '' })) })

it.each([
  ['立即购买', {}, {}],
  ['商品已下架', { state: -1 }, { isPending: true }],
  ['2026-05-01 20:00 开售', { inventory: 0 }, { isPending: true }],
  ['未开启积分系统，不能购买', { inventory: 0 }, { basicInfo: { pointsFeatureOpen: false } }],
  ['未开启商业服务，不能购买', { payType: 2 }, { basicInfo: { businessAllow: false } }],
  ['立即购买', {}, { basicInfo: undefined }],
  ['库存不足，不能购买', { inventory: 0, buyLimit: 1, curUser: { boughtAmount: 1 } }, {}],
  ['超出购买上限', { buyLimit: 2, curUser: { boughtAmount: 2 } }, {}],
  ['立即购买', { buyLimit: 2, curUser: null }, {}],
  ['不满足购买身份组条件', { specRoleIds: ['7'] }, { member: holder(8) }],
  ['不满足购买身份组条件', { specRoleIds: ['7'] }, { member: holder() }],
  ['立即购买', { specRoleIds: ['7'] }, { member: holder(8, 7) }],
  // Who is no member learns about it from the purchase.
  ['立即购买', { specRoleIds: ['7'] }, { member: undefined }],
  [undefined, { state: 0 }, {}],
])('says "%s" of goods with %j', (text, goods, viewer) => {
  const given = { basicInfo: OPEN as MallInfo, isPending: false, ...viewer }
  expect(offerOf({ ...GOODS, ...goods } as Goods, given as never)?.text).toBe(text)
})
