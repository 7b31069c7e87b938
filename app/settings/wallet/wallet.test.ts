import { expect, test } from 'vitest'
import { isAlipayAccount, maskAccount } from '../bindings/alipay'
import { complaintAbout } from './withdrawal'

test.each([
  ['abc.def@mail.com', true],
  ['a@b', false],
  ['19912345678', true],
  ['8613812345678', true],
  ['12345678901', false],
  ['138123456789', false],
])('%s as an account: %s', (account, isValid) => {
  expect(isAlipayAccount(account)).toBe(isValid)
})

test('a bound account shows only in part', () => {
  expect(['abcdefg@mail.cn', 'ab@mail.cn', '13812345678'].map(maskAccount)).toEqual([
    'abc***@mail.cn',
    'ab***@mail.cn',
    '138****5678',
  ])
})

const wish = { isAgreed: true, channelType: 1, amount: '9.87' }
const profile = { realName: '张三', alipayAccount: 'a@b.cn' }
test.each([
  ['请勾选相关协议', { ...wish, isAgreed: false }, {}],
  ['请进行实名认证', wish, {}],
  ['请选择提现方式', { ...wish, channelType: 0 }, profile],
  ['请输入支付宝账号', wish, { realName: '张三' }],
  ['请验证微信账号', { ...wish, channelType: 2 }, profile],
  ['请输入提现金额', { ...wish, amount: ' ' }, profile],
  ['请输入提现金额', { ...wish, amount: '.' }, profile],
  ['可提现余额不足', { ...wish, amount: '9.88' }, profile],
  ['最低提现1.00元', { ...wish, amount: '0.99' }, profile],
  [undefined, wish, profile],
  [undefined, { ...wish, channelType: 2 }, { ...profile, hasBindWechat: true, needRebind: true }],
])('asked for a pay-out the client says %s', (complaint, asked, known) => {
  expect(complaintAbout(asked, known, 987)).toBe(complaint)
})
