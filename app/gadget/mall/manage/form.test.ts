import { expect, it } from 'vitest'
import type { Goods } from '../api'
import { changesOf, complaintOf, formOf, goodsOf, newForm } from './form'

const form = (fields: object) => ({ ...newForm({}), name: '旗子', images: ['a'], price: '10', ...fields })
const stored = { name: '旗子', images: ['a'], type: 2, payType: 2, price: 1500, inventory: 3, buyLimit: 0 }

it.each([
  [{}, undefined],
  [{ name: '' }, '请输入商品名称'],
  [{ name: '云'.repeat(16) }, undefined],
  [{ name: '云'.repeat(17) }, '请输入正确商品名称，最多16个汉字'],
  [{ images: [] }, '请添加商品图片'],
  [{ price: '' }, '请输入商品价格'],
  ...['0', '1.5', '1e3', '-1', ' 5', '0x10', '100000000'].map((price) => [
    { price },
    '请输入正确商品价格，定价范围：1-99999999',
  ]),
  [{ price: '100000', payType: 2 }, '请输入正确商品价格，定价范围：1-99999'],
  [{ price: '99999', payType: 2 }, undefined],
  [{ inventory: 0 }, '请输入正确库存数量，范围：1-99999'],
  [{ buyLimit: '100' }, '请输入正确限量数值，范围：1-99'],
  [{ isTimed: true }, '请选择上架时间'],
] as [object, string | undefined][])('says of goods with %j: %s', (fields, complaint) => {
  expect(complaintOf(form(fields))?.message).toBe(complaint)
})

it('writes bells in hundredths, and reads them back', () => {
  const before = formOf(stored as unknown as Goods)
  expect(before.price).toBe(15)
  // What nobody touched here may have been sold or changed meanwhile.
  const edited = { ...before, price: '16', specRoleIds: ['4'] }
  const now = { ...before, images: ['a', 'c'], specRoleIds: ['5'] }
  const changes = { price: 1600, images: 'a,b,c', specRoleIds: '["4","5"]' }
  expect(changesOf(edited, ['a', 'b'], before, now)).toEqual(changes)
  expect(changesOf(before, ['a'], before, now)).toEqual({})
  expect(complaintOf(formOf({ ...stored, price: 1550 } as unknown as Goods))?.field).toBe('price')
})

it('sends what new goods grant, and when they are on sale', () => {
  const role = { ...form(newForm({ idgroupId: '7', idgroupTitle: '攻略组' })), price: '9', launchTime: 5 }
  const sent = { name: '身份组-攻略组', type: 1, refId: 7, price: '9', validityUnit: 3, validity: -1 }
  expect(goodsOf(role, ['a'])).toMatchObject({ ...sent, launchType: 1, launchTime: 5, enableBuyMemo: 0 })
  expect(goodsOf({ ...role, isTimed: true }, ['a']).launchType).toBe(2)
})
