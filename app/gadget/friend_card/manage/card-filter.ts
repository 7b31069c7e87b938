/** How managers narrow down an island's cards. */
export interface CardFilter {
  hiddenArrStr: string[]
  genderArrStr: string[]
  socialAimArrStr: string[]
  educationArrStr: string[]
  incomeArrStr: string[]
  matchmakerTagArrStr: string[]
  ageRange: [from: number, to: number]
}
export type TagFilter = Exclude<keyof CardFilter, 'ageRange'>

/** The upper end stands for everybody older as well. */
export const AGES = { min: 18, max: 50 }

export const newFilter = (): CardFilter => ({
  hiddenArrStr: [],
  genderArrStr: [],
  socialAimArrStr: [],
  educationArrStr: [],
  incomeArrStr: [],
  matchmakerTagArrStr: [],
  ageRange: [AGES.min, AGES.max],
})
export const TAG_FILTERS = Object.keys(newFilter()).filter((key) => key !== 'ageRange') as TagFilter[]

/** The groups of the panel, in its order; the island's own tags come from the service. */
export const FILTER_GROUPS: { key: keyof CardFilter; title: string; labels?: string[] }[] = [
  { key: 'hiddenArrStr', title: '交友卡状态', labels: ['公开', '隐藏'] },
  { key: 'matchmakerTagArrStr', title: '补充标签' },
  { key: 'genderArrStr', title: '性别', labels: ['男', '女'] },
  { key: 'ageRange', title: '年龄' },
  {
    key: 'socialAimArrStr',
    title: '交友目的',
    labels: ['找玩伴', '约个会', '认真谈恋爱', '寻找灵魂伴侣', '真诚找结婚对象'],
  },
  { key: 'educationArrStr', title: '学历', labels: ['大专', '本科', '硕士', '博士'] },
  {
    key: 'incomeArrStr',
    title: '年收入',
    labels: ['5万以下', '5-10万', '10-20万', '20-30万', '30-50万', '50-100万', '100万以上'],
  },
]

/** What the service calls some labels. */
const CODES: Record<string, number> = { 隐藏: 1, 公开: 0, 男: 1, 女: 0 }
const codeOf = (key: TagFilter, label: string) =>
  key === 'hiddenArrStr' || key === 'genderArrStr' ? CODES[label] : label

export const hasAnyAge = ({ ageRange: [from, to] }: CardFilter): boolean =>
  from === AGES.min && to === AGES.max

/** The fields of a request; without an upper end it says -1. */
export function filterFields(filter: CardFilter) {
  const [from, to] = filter.ageRange
  const tags = TAG_FILTERS.map((key) => [key, filter[key].map((label) => codeOf(key, label)).join()])
  return {
    ...(Object.fromEntries(tags) as Record<TagFilter, string>),
    ...(!hasAnyAge(filter) && { ageRangeStart: from, ageRangeEnd: to === AGES.max ? -1 : to }),
  }
}

export const toggled = (labels: string[], label: string): string[] =>
  labels.includes(label) ? labels.filter((one) => one !== label) : [...labels, label]
