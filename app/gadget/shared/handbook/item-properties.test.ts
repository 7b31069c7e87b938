import { expect, it } from 'vitest'
import type { HandbookItem } from '../../runtime/api'
import { getRewardRankShareTitle, hasStyles, rowsOf } from './item-properties'

const item = (type: number, record: object) =>
  ({ id: 1, type, name: '甲', picUrl: '', count: 0, wanted: 0, exchangeTag: 0, ...record }) as HandbookItem
const wood = { material: { name: '木材' }, amount: 3 }

it.each([
  ['furniture', 10, { furniture: { canModify: 0, buyPrice: 0 } }, ['系列 无', '改造类型 否'], false],
  [
    'a recipe',
    4,
    { diyProduct: { canModify: 1, requiredMaterial: [wood] } },
    ['是否可改造 是', '素材1 木材 * 3'],
    true,
  ],
  ['clothes', 8, { cloth: { color: '红色', color2: '白色' } }, ['颜色 红色, 白色'], false],
  ['a villager', 6, {}, [], false],
])('tells of %s what there is to tell', (_, type, record, rows, isRemade) => {
  expect(rowsOf(item(type, record)).map(({ label, value }) => `${label} ${value}`)).toEqual(rows)
  expect(hasStyles(item(type, record))).toBe(isRemade)
})

it.each([
  [1, { entity: { name: '鲈鱼', price: 400 } }, '鲈鱼 | 400铃钱\r\n点击查看图鉴详细信息'],
  [9, { artWork: { name: '乙', fakeDescription: '耳环' } }, '甲 | 耳环'],
  [8, {}, '甲 | 0人可交换 | 2人想要'],
])('shares an item of the kind %i under its title', (type, record, title) => {
  expect(getRewardRankShareTitle(item(type, record), { userHaveCount: 0, userWantCount: 2 })).toBe(title)
})
