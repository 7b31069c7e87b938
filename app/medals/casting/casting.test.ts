import { expect, test } from 'vitest'
import { feeText } from '../medal'
import { countDigits, firstProblem, problemOf, type CastingForm } from './casting'

const form: CastingForm = { imageUrl: '/medal.png', name: '首通', count: '20', desc: '' }

test.each<[changes: Partial<CastingForm>, field?: keyof CastingForm, text?: string]>([
  [{}],
  [{ name: '字'.repeat(16), count: '9999', desc: '字'.repeat(256) }],
  [{ name: 'a'.repeat(32) }],
  [{ imageUrl: '', name: '' }, 'imageUrl', '请上传勋章图标'],
  [{ name: '', count: '' }, 'name', '请输入勋章名称'],
  [{ name: '字'.repeat(17) }, 'name', '超出最大限制'],
  [{ count: '' }, 'count', '请输入勋章数量'],
  [{ count: '1.5' }, 'count', '只能输入整数'],
  [{ count: '10000' }, 'count', '超出最大限制'],
  [{ count: '0' }, 'count', '勋章数量不能为0'],
  [{ desc: '字'.repeat(257) }, 'desc', '超出最大限制'],
])('a medal with %j is cast, or told why not', (changes, field, text = '') => {
  const changed = { ...form, ...changes }
  expect(firstProblem(changed)).toBe(field)
  expect(field ? problemOf(changed, field) : '').toBe(text)
})

test('a number of medals is digits without a leading zero, and costs ten bells for each yuan', () => {
  expect(['0123', '12a', '1０2', '7'].map(countDigits)).toEqual(['', '12', '12', '7'])
  expect([feeText(100, 5), feeText(15, 7), feeText(1, 3)]).toEqual([
    '50铃钱（5元）',
    '10.5铃钱（1.05元）',
    '0.3铃钱（0.03元）',
  ])
})
