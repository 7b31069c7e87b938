/** What an item's own view tells of it, by its kind. */
import { HANDBOOK_RECORDS, type HandbookItem, type HandbookProperties } from '../../runtime/api'
import {
  HANDBOOK_TYPE_ALBUM,
  HANDBOOK_TYPE_ART,
  HANDBOOK_TYPE_CLOTH,
  HANDBOOK_TYPE_DIY,
  HANDBOOK_TYPE_FISH,
  HANDBOOK_TYPE_FOSSIL,
  HANDBOOK_TYPE_FURNITURE,
  HANDBOOK_TYPE_INSECT,
  HANDBOOK_TYPE_MARINE_LIFE,
  HANDBOOK_TYPE_MATERIAL,
  HANDBOOK_TYPE_MILEAGE_FURNITURE,
  HANDBOOK_TYPE_NPC,
  HANDBOOK_TYPE_POSTER,
  HANDBOOK_TYPE_REACTION,
  HANDBOOK_TYPE_VILLAGE_PHOTO,
} from '../../runtime/handbook-constants'

type Row = [label: string, field: string]

const ENGLISH: Row = ['英文名', 'englishName']
const JAPANESE: Row = ['日文名', 'japaneseName']
const PRICE: Row = ['价格', 'price']
const MONTHS: Row[] = [
  ['北半球月份', 'northernHemisphereMonth'],
  ['南半球月份', 'southernHemisphereMonth'],
]

const ROWS: Partial<Record<number, Row[]>> = {
  [HANDBOOK_TYPE_CLOTH]: [
    ENGLISH,
    JAPANESE,
    ['类型', 'type'],
    ['款式', 'design'],
    ['颜色', 'color'],
    ['风格', 'style'],
    ['买入价格', 'price'],
    ['豆狸回收价格', 'beanRecycle'],
    ['来源', 'source'],
  ],
  [HANDBOOK_TYPE_MATERIAL]: [['获取途径', 'howToGet']],
  [HANDBOOK_TYPE_POSTER]: [ENGLISH, JAPANESE, PRICE, ['大小', 'size']],
  [HANDBOOK_TYPE_VILLAGE_PHOTO]: [ENGLISH, JAPANESE, PRICE, ['大小', 'size'], ['改造样式', 'tips']],
  [HANDBOOK_TYPE_FURNITURE]: [
    ENGLISH,
    ['分类', 'category'],
    ['款式', 'color'],
    ['获取方式', 'obtained'],
    ['买入价格', 'buyPrice'],
    ['系列', 'set'],
    ['占地大小', 'coverArea'],
    ['改造类型', 'canModify'],
    ['改造道具数量', 'modifyRequireAmount'],
  ],
  [HANDBOOK_TYPE_MILEAGE_FURNITURE]: [
    ENGLISH,
    ['分类', 'category'],
    ['款式', 'color'],
    ['获取方式', 'obtained'],
    ['买入价格(里数)', 'buyPrice'],
    ['卖出价格(铃钱)', 'sellPrice'],
  ],
  [HANDBOOK_TYPE_ART]: [
    ['真名', 'realName'],
    ['赝品特征', 'fakeDescription'],
    ['买入价', 'buyPrice'],
    ['大小', 'size'],
    ['介绍', 'tips'],
  ],
  [HANDBOOK_TYPE_FOSSIL]: [PRICE, ['介绍', 'description']],
  [HANDBOOK_TYPE_DIY]: [
    ['配方获取方式', 'howToGetFormula'],
    ['解锁条件', 'unlockObtained'],
    ['商店卖出价', 'sellPrice'],
    ['是否可改造', 'canModify'],
  ],
  [HANDBOOK_TYPE_ALBUM]: [['获取方式', 'source']],
  [HANDBOOK_TYPE_FISH]: [
    ENGLISH,
    JAPANESE,
    PRICE,
    ['出现时间', 'timeShow'],
    ['出现场所', 'fishPlace'],
    ['鱼影尺寸', 'fishSize'],
    ...MONTHS,
    ['解锁条件', 'unlockObtained'],
    ['咬钩范围', 'biteRange'],
    ['捕捉难度', 'fishingDifficulty'],
    ['博物馆描述', 'description'],
  ],
  [HANDBOOK_TYPE_MARINE_LIFE]: [
    ENGLISH,
    JAPANESE,
    PRICE,
    ['出现时间', 'timeShow'],
    ['影子尺寸', 'fishSize'],
    ...MONTHS,
    ['博物馆描述', 'description'],
    ['解锁条件', 'unlockObtained'],
    ['移动速度', 'speed'],
  ],
  [HANDBOOK_TYPE_INSECT]: [
    ENGLISH,
    JAPANESE,
    PRICE,
    ['出现时间', 'timeShow'],
    ['出现场所', 'bugPlace'],
    ['天气', 'weather'],
    ...MONTHS,
    ['解锁条件', 'unlockObtained'],
    ['博物馆描述', 'description'],
  ],
  [HANDBOOK_TYPE_NPC]: [
    ENGLISH,
    JAPANESE,
    ['生日', 'birthday'],
    ['种族', 'race'],
    ['出现时间', 'time'],
    ['服务', 'service'],
  ],
  [HANDBOOK_TYPE_REACTION]: [ENGLISH, JAPANESE, ['性格', 'nature'], ['类型', 'type'], ['入手方式', 'obtain']],
}

/** The part of an item's record that tells of its kind. */
export const propertiesOf = (item: HandbookItem): HandbookProperties =>
  item[HANDBOOK_RECORDS[item.type as keyof typeof HANDBOOK_RECORDS]] ?? {}

/** Values that are shown otherwise than they come. */
const SAID: Record<string, (record: HandbookProperties, type: number) => unknown> = {
  color: ({ color, color2 }, type) =>
    type === HANDBOOK_TYPE_CLOTH && color2 ? `${color}, ${color2}` : color,
  canModify: ({ canModify }) => ({ 0: '否', 1: '是' })[Number(canModify ?? -1)],
  set: ({ set }) => set || '无',
}

/** The rows of an item's properties; what is missing or 0 has none. */
export function rowsOf(item: HandbookItem): { label: string; value: string }[] {
  const record = propertiesOf(item)
  const rows = (ROWS[item.type] ?? []).map(([label, field]) => ({
    label,
    value: SAID[field] ? SAID[field](record, item.type) : record[field],
  }))
  const materials = (record.requiredMaterial ?? []).map(({ material, amount }, place) => ({
    label: `素材${place + 1}`,
    value: `${material.name} * ${amount}`,
  }))
  return [...rows.filter(({ value }) => value), ...materials].map(({ label, value }) => ({
    label,
    value: String(value),
  }))
}

/** Whether there are styles into which an item can be remade. */
export const hasStyles = (item: HandbookItem): boolean =>
  item.type === HANDBOOK_TYPE_VILLAGE_PHOTO ||
  ([HANDBOOK_TYPE_FURNITURE, HANDBOOK_TYPE_DIY].includes(item.type) &&
    Number(propertiesOf(item).canModify) > 0)

interface Users {
  userHaveCount: number
  userWantCount: number
}

/** The title under which an item is shared. */
export function getRewardRankShareTitle(item: HandbookItem, { userHaveCount, userWantCount }: Users): string {
  const { name = item.name, price = 0, source = '', fakeDescription = '' } = propertiesOf(item)
  switch (item.type) {
    case HANDBOOK_TYPE_ART:
      return `${item.name} | ${String(fakeDescription)}`
    case HANDBOOK_TYPE_FISH:
    case HANDBOOK_TYPE_INSECT:
    case HANDBOOK_TYPE_MARINE_LIFE:
      return `${name} | ${String(price)}铃钱\r\n点击查看图鉴详细信息`
    case HANDBOOK_TYPE_ALBUM:
      return `${name} | ${String(source)}`
    default:
      return `${item.name} | ${userHaveCount}人可交换 | ${userWantCount}人想要`
  }
}
