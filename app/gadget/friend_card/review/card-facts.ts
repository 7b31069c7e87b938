/** What a card says of its owner, as far as the island asks for it. */
import type { SocialCard, SocialCardRule } from '@/core/types'
import { recordsOf } from '../../runtime/utils/values'
import type { SocialCardAudit } from '../api'

const SIGNS = '摩羯座 水瓶座 双鱼座 白羊座 金牛座 双子座 巨蟹座 狮子座 处女座 天秤座 天蝎座 射手座'.split(' ')
/** The last day of each month that belongs to the sign before. */
const LAST_DAYS = [19, 18, 20, 19, 20, 21, 22, 22, 22, 23, 20, 21]

export const starSign = (month: number, day: number): string | undefined =>
  SIGNS[(month - 1 + Number(day > LAST_DAYS[month - 1]!)) % SIGNS.length]

const UNDISCLOSED = '暂不透露'
const joined = (...texts: (string | false | undefined)[]) => texts.filter(Boolean).join(' ')

/** The rows of the basic information, with their icons. */
export function factsOf(card: SocialCardAudit, config: SocialCard): { icon: string; text: string }[] {
  const asked = <T>(rule: SocialCardRule, value: T) => (config[rule] && value) || undefined
  const { income, birthMonth, birthDay } = card
  const height = asked('height', card.height)
  const shownIncome = asked('income', income !== UNDISCLOSED && income)
  const residence = asked('residence', card.residenceCity)
  const hometown = asked('hometown', card.hometownCity)
  return [
    { icon: 'birth', text: asked('birth', birthDay) && starSign(Number(birthMonth), Number(birthDay)) },
    { icon: 'height', text: height && `${height}cm` },
    {
      icon: 'education',
      text: joined(
        asked('graduateInstitution', card.graduateInstitution),
        asked('education', card.education),
      ),
    },
    { icon: 'company', text: joined(asked('company', card.company), asked('job', card.jobPosition)) },
    { icon: 'income', text: shownIncome && `年收入 ${shownIncome}` },
    { icon: 'residence', text: residence && `居住地 ${residence}` },
    { icon: 'hometown', text: hometown && `家乡 ${hometown}` },
  ].flatMap(({ icon, text }) => (text ? [{ icon: `friend_card-icon-${icon}`, text }] : []))
}

const QUESTIONS = [
  { key: 'selfDescription', question: '自我描述' },
  { key: 'hobby', question: '兴趣爱好' },
  { key: 'familyBackground', question: '家庭背景' },
  { key: 'idealPartner', question: '理想的另一半' },
] as const

/** What they write about themselves: the usual questions first, then the island's own. */
export const answersOf = (
  card: SocialCardAudit,
  config: SocialCard,
): { question: string; answer: string }[] =>
  [
    ...QUESTIONS.map(({ key, question }) => ({ question, answer: (config[key] && card[key]) || '' })),
    ...recordsOf<{ question: string; answer: string }>(card.customIntroJson),
  ].filter(({ answer }) => answer)
