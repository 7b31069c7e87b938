import { expect, it } from 'vitest'
import { billParts } from './bill-text'

const say = (bizType: number, desc: unknown, direction?: number) =>
  billParts({
    bizType,
    direction,
    amount: 1,
    transTime: '',
    desc: typeof desc === 'string' || desc === null ? desc : JSON.stringify(desc),
  })
    .map((part) => (typeof part === 'string' ? part : `[${part.nickname ?? ''}]`))
    .join('')

const transfer = { from: { nickname: '老K' }, to: { nickname: '星野' } }
it.each([
  ['签到', 60, null, 1],
  ['邀请[星野]加入', 61, { invite: { invitee: transfer.to } }, 1],
  ['收到[老K]转账', 62, { transfer }, 1],
  [
    '给[星野]转账（手续费2金币 10%）',
    62,
    { transfer: { ...transfer, fee: { fee: 2, pointsName: '金币', ratio: 10 } } },
    2,
  ],
  ['给[星野]转账', 62, { transfer: { ...transfer, fee: { fee: 0 } } }, 2],
  ['', 62, { transfer }, 3],
  ['管理员[]调整', 63, 'not JSON', 1],
  ['管理员[]调整', 63, 'null', 1],
  ['购买 头像框', 80, { name: '头像框' }, 2],
  ['竞猜奖励', 99, '竞猜奖励', 1],
  ['该消息暂不支持', 99, null, 1],
])('says "%s"', (sentence, bizType, desc, direction) => {
  expect(say(bizType, desc, direction)).toBe(sentence)
})
