import { CHANNEL, JOIN, PERMISSION } from '../codes'
import type { Question } from '../types'
import type { Channel } from '../types'

export interface ChannelPlan {
  /** Only where clients know the channel by its id. */
  id?: number
  title: string
  type?: Channel['type']
  notice?: string
  talk?: string
  /** Who sits in the voice channel. */
  voice?: string[]
  voicePattern?: number
  rtcType?: number
  voiceLimit?: number
  voicePassword?: string
  jumpUrl?: string
  /** Only managers may post. */
  readOnly?: boolean
  /** Only these roles see the channel. */
  onlyFor?: string[]
  /** What a subscription costs, in hundredths of a bell. */
  price?: number
}

export interface IslandPlan {
  id: number
  owner: string
  title: string
  /** The game that the island is about, by its title, or another theme. */
  typeName: string
  description: string
  members: string[]
  roles?: { title: string; color?: string; fancyColor?: string; permission: number; holders: string[] }[]
  groups: { title: string; channels: ChannelPlan[] }[]
  gadgets?: number[]
  verified?: boolean
  joinAuth?: number
  open?: boolean
  viewAuth?: number
  questions?: Question[]
  stickers?: string[]
  /** Sold together: the named channels, or all that have a price. */
  packs?: { title: string; price: number; discount: string; channels?: string[] }[]
}

const {
  MANAGE_MEMBERS,
  MANAGE_MESSAGES,
  MANAGE_CHANNELS,
  EDIT_CHANNELS,
  MENTION,
  MANAGE_VOICES,
  MOVE_MEMBERS,
} = PERMISSION
const MODERATOR = MANAGE_MEMBERS | MANAGE_MESSAGES | MENTION | MANAGE_VOICES | MOVE_MEMBERS

/**
 * A talk is written as it reads. `-26h` or `-40m` sets how long ago the next lines were said; `↩2` answers the
 * second message above; `📌` pins; braces hold reactions; `[图 …]` and `[文件 …]` are attachments.
 */
export const islands: IslandPlan[] = [
  {
    id: 1001,
    owner: '阿狸不熬夜',
    title: '云隙冒险团',
    typeName: '云隙之城',
    description: '《云隙之城》休闲公会。每晚八点团本，不强制、不骂人，迷路包带。',
    verified: true,
    members: [
      '木木打野',
      '七海Nana',
      '老K',
      '柚子汽水',
      '晚风',
      '铁锅炖自己',
      '小满',
      '星野',
      '大橘为重',
    ].concat([
      '一只海獭',
      'Momo酱',
      '深海鱼',
      '可乐加冰',
      '半糖',
      '风间',
      '夜莺',
      '阿伟',
      '鲸落',
      '小Ki助手',
    ]),
    roles: [
      {
        title: '副团长',
        fancyColor: 'gradient_purple',
        color: '#FD3A5D',
        permission: MODERATOR | MANAGE_CHANNELS | EDIT_CHANNELS,
        holders: ['木木打野', '晚风'],
      },
      { title: '攻略组', color: '#3BA776', permission: MENTION, holders: ['七海Nana', '星野', '深海鱼'] },
      {
        title: '团本固定队',
        color: '#E08A1E',
        permission: 0,
        holders: ['老K', '铁锅炖自己', '半糖', '七海Nana'],
      },
    ],
    gadgets: [4, 5, 24],
    stickers: ['冲呀', '摸鱼', '晚安', '收到', '好耶', '裂开', '贴贴', '加油'],
    groups: [
      {
        title: '',
        channels: [
          {
            title: '公告栏',
            readOnly: true,
            notice: '团本时间：周一至周五 20:00，周末 14:00 与 20:00。',
            talk: `
-73h
阿狸不熬夜: **新版本「回声群岛」周四更新**
  · 新团本「潮汐钟楼」，推荐等级 62
  · 坐骑任务链改为全团共享进度
  · 公会仓库扩到 240 格 {🎉 9 👏 5}
-49h
📌晚风: 本周团本分工已经贴在 #团本指挥 ，报名的同学记得确认自己的位置 {👌 6}
-20h
阿狸不熬夜: @全体成员 今晚八点第一次开荒「潮汐钟楼」，提前十分钟进语音，带好抗寒药水 {🔥 11 ❤️ 4}
`,
          },
          {
            title: '新人报到',
            notice: '进来先打个招呼：常玩的职业、上线时间。',
            talk: `
-50h
可乐加冰: 大家好，主玩弓手，晚上九点后在线
晚风: 欢迎欢迎！有什么不懂的直接在 #冒险大厅 问 {👋 7}
-31h
夜莺: 刚回坑，装备还停在上个版本，能跟着混吗
木木打野: 能，周末有带新队，@夜莺 直接来就行 {❤️ 3}
夜莺: 太好了谢谢！！
-6h
鲸落: 报到～ 奶妈一枚，手残但是听话
柚子汽水: 听话的奶妈是稀缺资源（
`,
          },
        ],
      },
      {
        title: '聊天大厅',
        channels: [
          {
            title: '冒险大厅',
            notice: '文明聊天，剧透请用 ||遮住|| 。',
            talk: `
-27h
铁锅炖自己: 有没有人一起刷雾隐森林的羽毛，我已经四十分钟没出了
大橘为重: 我昨天三把就出了
铁锅炖自己: …… {🤡 4}
一只海獭: 你别说，换个线真的会好一点，玄学但有用
-25h
小满: 早上好！发现一个小彩蛋，钟楼顶上敲三下会掉 ||一只会说话的青蛙||
Momo酱: 真的假的，我中午去敲
七海Nana: [图 蛙声一片]
七海Nana: 真的有！它还会吐槽我的帽子 {😂 8 🐸 5}
-22h
老K: 下班了，今晚的团我可能晚到五分钟，地铁有点堵
木木打野: ↩1 没事，开局清小怪不缺你一个 {🙂 2}
老K: 感动中带着一丝伤心
-4h
半糖: 昨晚开荒到二阶段了！大家太强了
晚风: 二阶段的水球要 **三个人分担**，昨天第一次灭就是站散了
风间: 补一句，灯塔亮的时候不要往左跑，左边会刷漩涡
星野: 我剪了个一分钟的站位视频，晚点发 #配队讨论 {👍 9}
阿狸不熬夜: ↩1 星野老师辛苦了！攻略组的咖啡公会报销 ☕ {☕ 6 😂 3}
-90m
柚子汽水: 有人看到新出的海盐礼服了吗，太好看了吧
柚子汽水: [图 海盐礼服]
Momo酱: 钱包：我不好看吗
七海Nana: 我可以画一张团服版的，下周出图 {😍 7}
-32m
大橘为重: 今晚几点集合来着
木木打野: 八点，老时间。@大橘为重 你昨天也问了这句
大橘为重: 我是为了提醒大家 😼 {😹 5}
深海鱼: 药水我多做了两组，放公会仓库第三页了，开荒的自己拿
阿狸不熬夜: 深海鱼 yyds！今晚目标：**稳定进三阶段**，过不过都下播睡觉 {💪 6 🌙 2}
`,
          },
          {
            title: '截图与摄影',
            talk: `
-46h
小满: [图 云海日出]
小满: 早起的团员有日出看 {😍 8}
七海Nana: 构图好棒！这是在观星台吗
小满: ↩1 对，六点整上去刚好
-9h
鲸落: [图 潮汐钟楼夜景]
夜莺: 这光影，我显卡哭了 {😭 3 👍 4}
`,
          },
        ],
      },
      {
        title: '攻略站',
        channels: [
          {
            title: '配队讨论',
            talk: `
-30h
星野: 潮汐钟楼的配置建议（四人版）
  1. 盾卫 × 1：抗寒堆到 40%
  2. 祭司 × 1：带「回潮」，二阶段必用
  3. 输出 × 2：至少一个能打断
  \`打断顺序：半糖 → 风间 → 老K\` {👍 12}
深海鱼: 抗寒不够的可以先吃「姜汁面」，仓库有配方
半糖: 收到，我把打断键换到侧键了
-3h
星野: [图 二阶段站位]
风间: 一目了然，存了 {🙏 5}
木木打野: 漩涡刷新点我标在地图上了，红圈别踩
星野: [文件 潮汐钟楼数据表.xlsx 184320]
`,
          },
          { title: '攻略帖子', type: CHANNEL.article },
          { title: '伤害计算器', type: CHANNEL.link, jumpUrl: 'https://tools.kivo.example/damage' },
          { title: '装备图鉴', type: CHANNEL.resource },
          {
            title: '团本指挥',
            onlyFor: ['副团长', '攻略组', '团本固定队'],
            talk: `
-19h
晚风: 今晚固定队位置：老K 主坦，铁锅副坦，半糖和风间输出
老K: 了解，我换 3 号天赋
七海Nana: 我开录像，结束复盘用
-18h
晚风: 复盘结论：死亡 14 次里有 9 次是漩涡。下次灯塔亮之前先喊人
`,
          },
        ],
      },
      {
        title: '语音开黑',
        channels: [
          {
            title: '团本一队',
            type: CHANNEL.voice,
            voice: ['晚风', '半糖', '风间', '深海鱼'],
            talk: '\n-50m\n风间: 我去拿个外卖，五分钟\n晚风: 好的，先休息一下\n',
          },
          { title: '随便聊聊', type: CHANNEL.voice, rtcType: 1, voice: ['Momo酱', '大橘为重'] },
          { title: '挂机听歌', type: CHANNEL.voice, voiceLimit: 8 },
          { title: '指挥会议室', type: CHANNEL.voice, voicePattern: 2, voice: ['星野', '一只海獭'] },
          { title: '小黑屋', type: CHANNEL.voice, voicePassword: '8888' },
        ],
      },
    ],
  },
  {
    id: 1002,
    owner: '木木打野',
    title: '周末开黑铺',
    typeName: '峡谷远征',
    description: '《峡谷远征》五排车队，缺人就喊，输了请奶茶。',
    members: [
      '阿狸不熬夜',
      '七海Nana',
      '柚子汽水',
      '阿伟',
      '南瓜派',
      '白桃乌龙',
      '机长',
      '糯米团',
      '布丁',
      '晚风',
    ],
    roles: [
      { title: '车队长', color: '#4C8DFF', permission: MODERATOR, holders: ['机长'] },
      {
        title: '荣耀段位',
        fancyColor: 'gradient_orange',
        color: '#FB4E8C',
        permission: 0,
        holders: ['阿伟', '布丁'],
      },
    ],
    gadgets: [4],
    stickers: ['投降', '再来一把', '好险', '666'],
    groups: [
      {
        title: '',
        channels: [
          {
            title: '组队大厅',
            notice: '格式：段位 + 位置 + 几点',
            talk: `
-28h
机长: 星耀 辅助 九点半后，四缺一
阿伟: 我来！刚吃完饭
白桃乌龙: 上车上车 🚗 {🚗 4}
-26h
布丁: 五连胜，谢谢车队，今晚睡得很香 {🎉 6 😴 2}
木木打野: 最后一把的偷家是谁教你的
布丁: ↩1 你上周教的
木木打野: 那没事了
-2h
南瓜派: 周六下午有人打友谊赛吗，隔壁「环形赛道」想约我们
机长: 打啊，输了请奶茶的规矩他们知道吧
糯米团: 我负责喊加油
阿狸不熬夜: 我可以当替补和饮水机管理员 {😂 5}
-15m
木木打野: @阿狸不熬夜 周六两点，别又睡过头
`,
          },
          {
            title: '复盘室',
            talk: `
-44h
阿伟: 昨晚那波团我先手早了半秒，背锅
机长: [图 团战回放]
机长: 其实是视野没做，河道草丛这个眼位很关键 {👀 3}
`,
          },
        ],
      },
      {
        title: '开黑语音',
        channels: [
          { title: '一号车', type: CHANNEL.voice, voiceLimit: 5, voice: ['机长', '阿伟', '布丁'] },
          { title: '二号车', type: CHANNEL.voice, voiceLimit: 5 },
        ],
      },
    ],
  },
  {
    id: 1003,
    owner: '七海Nana',
    title: '像素花园',
    typeName: '星屿物语',
    description: '《星屿物语》种田党的小角落：换种子、串门、晒院子。',
    members: [
      '阿狸不熬夜',
      '老K',
      '柚子汽水',
      '小满',
      '鲸落',
      'Momo酱',
      '糯米团',
      '沉默的羊',
      '雨天不打伞',
      '橙子皮',
    ],
    roles: [{ title: '园长助理', color: '#3BA776', permission: MODERATOR, holders: ['小满'] }],
    gadgets: [5],
    stickers: ['浇水', '丰收', '晒太阳'],
    groups: [
      {
        title: '',
        channels: [
          {
            title: '院子里',
            talk: `
-35h
小满: 今天的集市有星光玫瑰！快去
橙子皮: 抢到两株，分一株给没抢到的
雨天不打伞: 我我我 🙋 {🙋 3}
-7h
鲸落: [图 海边小院]
鲸落: 花了三个周末，终于把小院修好了
老K: 我家还在长草
柚子汽水: ↩1 老K 家的草长势喜人，也算园艺 {😂 6 🌱 4}
-55m
沉默的羊: ……今天大头菜 512，要来卖的自己开门
Momo酱: 羊哥每次开口都是大新闻
`,
          },
          {
            title: '种子交换',
            talk: '\n-12h\n橙子皮: 出 蓝风铃 ×5，换 南瓜籽\n糯米团: 换！晚上八点码头见\n',
          },
        ],
      },
      { title: '茶话', channels: [{ title: '树荫下', type: CHANNEL.voice, voice: ['小满', '橙子皮'] }] },
      {
        title: '园艺课堂',
        channels: [
          { title: '课程介绍', talk: '\n-30h\n七海Nana: 每门课都能单独订阅，一起订更划算\n' },
          {
            title: '播种入门',
            price: 1200,
            notice: '从第一把锄头讲起：选种、翻土、浇水的节奏。',
            talk: '\n-29h\n七海Nana: 第一课：先看土色再下种，深褐色的格子多长两成\n小满: 记下了！\n',
          },
          { title: '四季花历', price: 1500, notice: '每个季节该种什么，一张表说清楚。' },
          { title: '庭院设计', price: 1990 },
          { title: '杂交配方', price: 2600 },
        ],
      },
    ],
    packs: [
      { title: '全部课程', price: 3990, discount: '省 33 铃钱' },
      { title: '新手园丁包', price: 1990, discount: '7.4 折', channels: ['播种入门', '四季花历'] },
    ],
  },
  {
    id: 1004,
    owner: '老K',
    title: '下班再战',
    typeName: '综合',
    description: '打工人游戏互助群，只聊游戏和下班。',
    members: ['柚子汽水', '木木打野', '阿伟', '铁锅炖自己', '可乐加冰', '北极光'],
    groups: [
      {
        title: '',
        channels: [
          {
            title: '茶水间',
            talk: `
-21h
老K: 六点整，溜了
北极光: 我还在开会，帮我上线领个签到
可乐加冰: 签到不能代领，但我可以替你难过 {😢 4}
-70m
柚子汽水: 周五了！！今晚挖矿还是钓鱼
铁锅炖自己: 挖矿，我新买了头灯
`,
          },
          { title: '加班语音', type: CHANNEL.voice },
          {
            title: '摸鱼秘籍',
            price: 1990,
            talk: '\n-20h\n老K: 第一条：茶水间离工位越远，一天越短\n',
          },
        ],
      },
    ],
  },
  ...discoverable(),
]

/** Islands to be found on the discover page, one for each way in. */
function discoverable(): IslandPlan[] {
  const plain = (title: string, talk = '') => [{ title: '', channels: [{ title, talk }] }]
  const hall = '\n-5h\n咕咕鸽子王: 欢迎新来的朋友，先看看公告\n夜莺: 好的！\n-50m\n北极光: 今天也很热闹\n'
  return [
    {
      id: 1101,
      owner: '咕咕鸽子王',
      title: '深夜电台',
      typeName: '语音',
      description: '零点以后的闲聊与点歌，困了就睡。',
      members: ['夜莺', '北极光', '沉默的羊', '晚风', '半糖'],
      groups: [
        ...plain('点歌台', hall),
        { title: '直播间', channels: [{ title: '今夜主播', type: CHANNEL.voice, voice: ['夜莺', '半糖'] }] },
      ],
    },
    {
      id: 1102,
      owner: '星野',
      title: '星轨研究所',
      typeName: '攻略',
      description: '数据党聚集地：公式、表格、验证贴。回答一个小问题即可加入。',
      verified: true,
      joinAuth: JOIN.question,
      questions: [{ question: '研究所的吉祥物叫什么？（提示：圆圆的，两个字）', answers: [], right: '团子' }],
      members: ['深海鱼', '风间', '机长'],
      groups: plain('实验记录', hall),
    },
    {
      id: 1103,
      owner: '机长',
      title: '环形赛道',
      typeName: '竞速',
      description: '圈速榜每周更新，通过小测验就能上赛道。',
      joinAuth: JOIN.test,
      questions: [
        { question: '入弯前应该先做什么？', answers: ['刹车', '加速', '按喇叭'], right: '刹车' },
        {
          question: '黄旗表示什么？',
          answers: ['最后一圈', '前方有事故，减速', '可以超车'],
          right: '前方有事故，减速',
        },
        { question: '友谊赛输了要做什么？', answers: ['退群', '请奶茶', '装作掉线'], right: '请奶茶' },
      ],
      members: ['南瓜派', '阿伟'],
      groups: plain('维修区', hall),
    },
    {
      id: 1104,
      owner: '白桃乌龙',
      title: '画师互助会',
      typeName: '同人创作',
      description: '临摹打卡、互相改图。入群需要管理员审核。',
      joinAuth: JOIN.apply,
      questions: [{ question: '平时画什么题材？最近在练习什么？', answers: ['1'] }],
      members: ['糯米团', '小满'],
      groups: plain('每日速写', hall),
    },
    {
      id: 1105,
      owner: '大橘为重',
      title: '老友麻将馆',
      typeName: '棋牌',
      description: '只招待老朋友，暂不接受新成员。',
      joinAuth: JOIN.nobody,
      open: false,
      viewAuth: 2,
      members: ['铁锅炖自己', '一只海獭'],
      groups: plain('牌桌', hall),
    },
    ...[
      ['深空矿工联合会', '沙盒生存', '挖矿、造船、迷路，三件套齐活。', '可乐加冰'],
      ['独立游戏小卖部', '独立游戏', '每周推荐一款小而美的游戏。', '雨天不打伞'],
      ['桌游周五见', '桌游', '线上桌游局，规则现教。', '布丁'],
      ['速通俱乐部', '挑战', '差一秒也要重来。', '风间'],
      ['音游手速局', '音乐', '手指还在，快乐就在。', '橙子皮'],
      ['怀旧像素馆', '怀旧', '十六色也能讲好故事。', '北极光'],
    ].map(([title = '', typeName = '', description = '', owner = ''], index) => {
      return {
        id: 1110 + index,
        owner,
        title,
        typeName,
        description,
        members: ['夜莺', '鲸落'],
        groups: plain('大厅', hall),
      }
    }),
  ]
}

/** Private conversations, written like the talks of channels. */
export const chats: [string, string, string][] = [
  [
    '阿狸不熬夜',
    '木木打野',
    `
-29h
木木打野: 团长，今晚的人齐了吗
阿狸不熬夜: 还差一个副坦，铁锅说他可以
木木打野: [图 今晚阵容]
木木打野: 那就这样排
-25m
木木打野: 对了，周六友谊赛你来不来
木木打野: 两点开始，输了请奶茶
`,
  ],
  [
    '阿狸不熬夜',
    '七海Nana',
    `
-52h
阿狸不熬夜: 团徽的草图太好看了！！
七海Nana: 嘿嘿，线稿周末给你，配色想要冷一点还是暖一点？
阿狸不熬夜: 暖一点，带点晚霞的感觉
-3h
七海Nana: [图 团徽配色]
七海Nana: 你看这版行不行
`,
  ],
  [
    '阿狸不熬夜',
    '晚风',
    '\n-80h\n晚风: 下周我出差，团本指挥先交给星野\n阿狸不熬夜: 好的，一路顺风！记得带特产\n晚风: 带一箱水果糖回来\n',
  ],
  ['阿狸不熬夜', '柚子汽水', '\n-9h\n柚子汽水: 姐妹，礼服拼单吗\n阿狸不熬夜: 拼！\n'],
  ['木木打野', '机长', '\n-4h\n机长: 友谊赛名单我发你\n木木打野: ok，晚上对一下\n'],
  ['七海Nana', '小满', '\n-10h\n小满: 园长，集市的摊位我布置好了\n七海Nana: 辛苦啦，奖励一朵星光玫瑰 🌹\n'],
  ['老K', '柚子汽水', '\n-2h\n柚子汽水: 头灯链接发我一下\n老K: 等下班\n'],
]
