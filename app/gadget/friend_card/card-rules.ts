/** What friend cards ask for, cost and look for. */
import type { SocialCard, SocialCardRule } from '@/core/types'

export interface CardRule {
  key: SocialCardRule
  question: string
  /** It can't be switched off. */
  need: boolean
  description?: string
}

const rule = (key: SocialCardRule, question: string, description?: string): CardRule => ({
  key,
  question,
  need: false,
  description,
})
const needed = (key: SocialCardRule, question: string): CardRule => ({ ...rule(key, question), need: true })

export const SOCIAL_CARD_RULE_GROUPS: { title: string; rules: CardRule[] }[] = [
  {
    title: '基本信息',
    rules: [
      needed('realPic', '相册'),
      needed('gender', '性别'),
      needed('wechat', '微信号'),
      needed('birth', '出生日期'),
      rule('socialAim', '交友目的'),
      rule('height', '身高'),
      rule('residence', '居住地'),
      rule('hometown', '家乡'),
    ],
  },
  {
    title: '教育及工作信息',
    rules: [
      rule('education', '最高学历'),
      rule('graduateInstitution', '毕业院校'),
      rule('job', '职业'),
      rule('company', '公司'),
      rule('income', '年收入'),
    ],
  },
  { title: '个性标签', rules: [rule('tag', '个性标签', '使用系统预设的标签，快速描述自己')] },
  {
    title: '自我介绍',
    rules: [
      rule('selfDescription', '自我描述', '请介绍自己的性格、优缺点，期望的另一半是什么样的等'),
      rule('hobby', '兴趣爱好', '业余喜欢做什么，喜欢的电影类型、最爱的歌手是谁，是否喜欢宠物等'),
      rule('familyBackground', '家庭背景', '父母的工作背景、退休情况，对自己的要求等'),
      rule('idealPartner', '理想的另一半', '对另一半的要求和期待是什么，比如年龄，收入，三观'),
    ],
  },
]
export const CARD_RULES: SocialCardRule[] = SOCIAL_CARD_RULE_GROUPS.flatMap(({ rules }) =>
  rules.map(({ key }) => key),
)

/** Prices of a WeChat id in hundredths of a bell; ten bells make a yuan. */
export const WECHAT_PRICE_PRESETS = [
  { key: 1, exchangeWechatBell: 30_000 },
  { key: 2, exchangeWechatBell: 59_000 },
  { key: 3, exchangeWechatBell: 99_000 },
  { key: 4, exchangeWechatBell: 199_000 },
]
export const DEFAULT_WECHAT_PRICE = 59_000
export const CUSTOM_PRICE = 0
export const NO_PRICE = -1

/** The preset that a price belongs to. */
export function priceKeyOf({ exchangeWechatBell: price }: Pick<SocialCard, 'exchangeWechatBell'>): number {
  if (!price) return NO_PRICE
  return WECHAT_PRICE_PRESETS.find((preset) => preset.exchangeWechatBell === price)?.key ?? CUSTOM_PRICE
}
export const bellsOf = (price: number): number => Math.round(price / 100)
export const yuanOf = (price: number): number => price / 1000

/** Whom members may be matched with. */
export const SQUARE_PAIR_INTENTION = [
  { title: '不限', key: 0 },
  { title: '异性', key: 1 },
  { title: '同性', key: 2 },
]
export const intentionTitle = (intention: number | undefined): string =>
  SQUARE_PAIR_INTENTION.find(({ key }) => key === intention)?.title ?? '异性'

/** The section that only managers see, until a manager names it. */
export const PROPRIETARY_INFO_DEFAULT = {
  TITLE: '认证信息',
  DESCRIPTION: '上传学位证、车产证等资料，该内容仅对群主管理员可见',
}
