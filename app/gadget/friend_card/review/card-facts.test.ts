import { expect, it } from 'vitest'
import type { SocialCardAudit } from '../api'
import { CARD_RULES } from '../card-rules'
import { answersOf, factsOf, starSign } from './card-facts'

it.each([
  [1, 19, '摩羯座'],
  [1, 20, '水瓶座'],
  [6, 21, '双子座'],
  [10, 23, '天秤座'],
  [11, 20, '天蝎座'],
  [11, 21, '射手座'],
  [12, 21, '射手座'],
  [12, 22, '摩羯座'],
])('somebody born on %i-%i is a %s', (month, day, sign) => {
  expect(starSign(month, day)).toBe(sign)
})

const config = { open: 1, ...Object.fromEntries(CARD_RULES.map((key) => [key, 1])) }
const textsOf = (card: Partial<SocialCardAudit>, rules = {}) =>
  factsOf(card as SocialCardAudit, { ...config, ...rules }).map(({ text }) => text)

it.each<[Partial<SocialCardAudit>, object, string[]]>([
  [{ income: '暂不透露' }, {}, []],
  [{ graduateInstitution: '海城大学' }, {}, ['海城大学']],
  [{ graduateInstitution: '海城大学', education: '硕士' }, {}, ['海城大学 硕士']],
  [{ company: '造船厂', jobPosition: '画图' }, { company: 0 }, ['画图']],
  [{ income: '10-20万', height: 170 }, { income: 0 }, ['170cm']],
])('%j says, with %j, %j', (card, rules, texts) => {
  expect(textsOf(card, rules)).toEqual(texts)
})

it('shows answers in their order, without those that nobody asks for or has given', () => {
  const customIntroJson = [
    { question: '会做饭吗', answer: '' },
    { question: '几点睡', answer: '两点' },
    // A member can write what they like there.
    null,
  ]
  const card = { hobby: '钓鱼', familyBackground: '独生', customIntroJson } as unknown as SocialCardAudit
  expect(answersOf(card, { ...config, familyBackground: 0 })).toEqual([
    { question: '兴趣爱好', answer: '钓鱼' },
    { question: '几点睡', answer: '两点' },
  ])
})
