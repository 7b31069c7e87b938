/** The Animal Crossing handbook: a few entries of every kind. */
import type { HandbookItem, HandbookItemRecord } from '../../../app/gadget/runtime/api/handbook'

type Parts = Omit<HandbookItem, keyof HandbookItemRecord>

interface Table {
  type: number
  kind: string
  /** Under which key the details of such an item stand. */
  part: keyof Parts
  /** What follows the picture and the name; columns with "@" belong to the item itself. */
  columns: string
  rows: string
}

/**
 * A season begins some months from now and lasts some: so there is always something that comes and something that goes.
 */
const TABLES: Table[] = [
  {
    type: 1,
    kind: '鱼',
    part: 'entity',
    columns: 'englishName japaneseName price timeShow fishPlace fishSize season fishingDifficulty',
    rows: `
🐟|鲈鱼|Sea bass|スズキ|400|全天|大海|大|0+12|简单
🐠|小丑鱼|Clown fish|クマノミ|650|全天|大海|极小|-2+3|简单
🐡|河豚|Blowfish|フグ|5000|21点至4点|大海|中|1+4|普通
🦈|大白鲨|Great white shark|ホホジロザメ|15000|16点至9点|大海|特大（有背鳍）|-1+4|困难
🎏|锦鲤|Koi|ニシキゴイ|4000|16点至9点|池塘|中|-5+6|普通
🐸|蝌蚪|Tadpole|オタマジャクシ|100|全天|池塘|极小|-1+5|简单`,
  },
  {
    type: 2,
    kind: '虫',
    part: 'entity',
    columns: 'englishName japaneseName price timeShow bugPlace weather season',
    rows: `
🦋|凤蝶|Swallowtail|アゲハチョウ|240|4点至19点|飞行|雨天以外|-3+7
🐝|蜜蜂|Honeybee|ミツバチ|200|8点至17点|花朵附近|雨天以外|-2+3
🦗|蟋蟀|Cricket|コオロギ|130|17点至8点|地面|雨天以外|1+3
🐌|蜗牛|Snail|カタツムリ|250|全天|石头与灌木|仅限雨天|0+12
🪲|金龟子|Scarab beetle|コガネムシ|10000|23点至8点|树干|全部天气|-1+2
🦂|蝎子|Scorpion|サソリ|8000|19点至4点|地面|全部天气|-4+6`,
  },
  {
    type: 16,
    kind: '海洋生物',
    part: 'entity',
    columns: 'englishName japaneseName price timeShow fishSize season speed unlockObtained',
    rows: `
🦀|帝王蟹|Red king crab|タラバガニ|8000|全天|大|-2+5|极快|捕获过40只海洋生物
🐙|章鱼|Octopus|タコ|1200|全天|中|0+12|普通
🦪|牡蛎|Oyster|マガキ|1100|全天|小|-4+5|静止
🦞|龙虾|Lobster|ロブスター|4500|全天|大|1+2|快`,
  },
  {
    type: 3,
    kind: '化石',
    part: 'entity',
    columns: '@group price description',
    rows: `
🦕|腕龙的头骨|腕龙|6000|脖子很长，可以吃到高处的叶子。
🦕|腕龙的躯干|腕龙|5500|体重相当于十头大象。
🦕|腕龙的尾巴|腕龙|5000|前腿比后腿更长。
🦖|霸王龙的头骨|霸王龙|6000|牙齿像香蕉一样大。
🦖|霸王龙的躯干|霸王龙|5500|手臂很短，力气却不小。
🐚|菊石|菊石|1100|看起来像贝壳，其实是章鱼的亲戚。`,
  },
  {
    type: 9,
    kind: '艺术品',
    part: 'artWork',
    columns: 'buyPrice size tips realName fakeDescription',
    rows: `
🖼️|宁静的名画|4980|1×1|画中人回头望着你。|戴珍珠耳环的少女|耳环是星形的
🏺|古老的雕塑|4980|1×1|出土于三千年前的遗址。|遮光器土偶|头上有两根天线
🗿|神秘的雕塑|4980|1×1|没有人知道它是怎样立起来的。|摩艾石像
🌻|温暖的名画|4980|2×1|画家为了迎接朋友而作。|向日葵`,
  },
  {
    type: 4,
    kind: 'DIY',
    part: 'diyProduct',
    columns: '@group color howToGetFormula sellPrice canModify requiredMaterial unlockObtained',
    rows: `
🪑|木椅|家具|天然|商店购买|360|1|木材*3
🛏️|星空床|家具|黄色|向流星许愿的村民|12400|1|星星碎片*6 大星星碎片*1 软木材*5
🪓|石斧|工具||DIY入门课程|280|0|木材*3 石头*1
🧺|藤篮|杂货||漂流瓶|140|0|杂草*7|先学会木椅`,
  },
  {
    type: 10,
    kind: '家具',
    part: 'furniture',
    columns: '@group @style @hue englishName category color obtained buyPrice set coverArea canModify',
    rows: `
🛋️|复古沙发|客厅|红色|260|Retro sofa|客厅|红色|商店|3200|复古系列|2×1|1
🛋️|复古沙发|客厅|蓝色|110|Retro sofa|客厅|蓝色|商店|3200|复古系列|2×1|1
🛋️|复古沙发|客厅|绿色|0|Retro sofa|客厅|绿色|商店|3200|复古系列|2×1|1
🪞|梳妆镜|卧室||0|Mirror|卧室|黄色|村民赠送|1900||1×1|0
🎹|电子琴|音乐|黑色|0|Keyboard|音乐|黑色|商店|2800||2×1|0`,
  },
  {
    type: 11,
    kind: '里程家具',
    part: 'mileageFurniture',
    columns: 'englishName category color obtained buyPrice sellPrice',
    rows: `
⛲|喷泉|Fountain|室外|白色|里程兑换|5000|12500
🗼|灯塔|Lighthouse|室外|红色|里程兑换|5000|12500
🎡|摩天轮|Ferris wheel|室外|蓝色|里程兑换|8000|20000`,
  },
  {
    type: 7,
    kind: '唱片',
    part: 'album',
    columns: 'source @canGet',
    rows: `
💿|海边民谣|商店目录|1
📀|雨天舞曲|商店目录|1
💽|生日歌|生日当天点歌`,
  },
  {
    type: 8,
    kind: '服饰',
    part: 'cloth',
    columns: '@group color style englishName japaneseName type design price beanRecycle source color2',
    rows: `
👗|碎花连衣裙|连衣裙|蓝色|可爱|Floral dress|はながらワンピ|连衣裙|碎花|1820|455|服装店|白色
👕|条纹短袖|上装|蓝色|休闲|Striped tee|しましまティー|上装|条纹|560|140|服装店
🧥|长款风衣|上装|棕色|优雅|Trench coat|トレンチコート|上装|纯色|2600|650|服装店
👒|草帽|帽子|黄色|休闲|Straw hat|むぎわらぼうし|帽子|草编|900|225|服装店
🧣|手织围巾|配饰|红色|可爱|Knit scarf|てあみマフラー|配饰|针织|1100|275|雪人赠送`,
  },
  {
    type: 12,
    kind: '海报',
    part: 'poster',
    columns: 'englishName japaneseName price size',
    rows: `
📰|团子的海报|Dango's poster|だんごのポスター|1000|1×1
🗞️|奶盖的海报|Latte's poster|ラテのポスター|1000|1×1`,
  },
  {
    type: 13,
    kind: '村民相片',
    part: 'animalPhoto',
    columns: 'englishName japaneseName price size tips',
    rows: `
📷|团子的照片|Dango's photo|だんごのしゃしん|10|1×1|8种相框
📸|奶盖的照片|Latte's photo|ラテのしゃしん|10|1×1|8种相框
🎞️|船长的照片|Captain's photo|キャプテンのしゃしん|10|1×1|8种相框`,
  },
  {
    type: 14,
    kind: 'NPC',
    part: 'npc',
    columns: 'englishName japaneseName birthday race time service',
    rows: `
🦝|商店掌柜|Shopkeeper|てんしゅ|5月30日|狸猫|8点至22点|买卖商品
🦉|博物馆馆长|Curator|かんちょう|9月24日|猫头鹰|全天|鉴定与捐赠`,
  },
  {
    type: 15,
    kind: '反应',
    part: 'reaction',
    columns: 'englishName japaneseName nature type obtain',
    rows: `
😄|大笑|Laughter|わらう|元气|喜|与村民聊天
😢|伤心|Sadness|かなしい|普通|哀|与村民聊天`,
  },
  {
    type: 5,
    kind: '素材',
    part: 'material',
    columns: 'howToGet',
    rows: `
🪵|木材|用斧头敲树
🪨|石头|用铲子敲石头
🌟|星星碎片|流星雨次日的海滩`,
  },
]

export const kinds = TABLES.map(({ type, kind }) => ({ type, name: kind }))

export interface HandbookEntry {
  type: number
  emoji: string
  name: string
  group?: string
  /** The variant, and how far its picture's colours are turned. */
  style?: string
  hue?: number
  canGet?: number
  part: keyof Parts
  details: Record<string, unknown>
}

function monthsOf(season: string, later: number) {
  const [begins = 0, lasts = 0] = season.split('+').map(Number)
  const first = new Date().getMonth() + begins + later + 12
  const months = Array.from({ length: lasts }, (_, month) => ((first + month) % 12) + 1)
  return months.sort((one, other) => one - other).join('、')
}

/** What the text of a cell stands for. */
function valueOf(column: string, text: string): object {
  if (column === 'season') {
    return { northernHemisphereMonth: monthsOf(text, 0), southernHemisphereMonth: monthsOf(text, 6) }
  }
  if (column !== 'requiredMaterial') return { [column]: /^\d+$/.test(text) ? Number(text) : text }
  const materials = text.split(' ').map((material) => material.split('*'))
  return { [column]: materials.map(([name, amount]) => ({ material: { name }, amount: Number(amount) })) }
}

export const handbookEntries = (): HandbookEntry[] =>
  TABLES.flatMap(({ type, part, columns, rows }) =>
    rows
      .trim()
      .split('\n')
      .map((row) => {
        const [emoji = '', name = '', ...texts] = row.split('|')
        const entry: HandbookEntry = { type, emoji, name, part, details: { name } }
        for (const [place, column] of columns.split(' ').entries()) {
          const target = column.startsWith('@') ? entry : entry.details
          if (texts[place]) Object.assign(target, valueOf(column.replace('@', ''), texts[place]))
        }
        return entry
      }),
  )

/** By which properties a kind can be narrowed, and their values. */
export const tags: { type: number; groups: Record<string, string[]> }[] = [
  {
    type: 8,
    groups: { 颜色: ['红色', '蓝色', '黄色', '棕色', '白色'], 风格: ['可爱', '休闲', '优雅', '帅气'] },
  },
  { type: 10, groups: { 颜色: ['红色', '蓝色', '绿色', '黄色', '黑色'] } },
]
