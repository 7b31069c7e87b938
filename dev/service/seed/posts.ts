export interface PostPlan {
  author: string
  hoursAgo: number
  title?: string
  /** Markup, in which `@name`, `#channel` and `[图 name|caption]` stand for a mention, a channel and a picture. */
  body?: string
  /** The text of a post of pictures or of a link. */
  text?: string
  pictures?: string[]
  link?: { url: string; title: string }
  essence?: boolean
  topped?: boolean
  reads: number
  likes: number
}

/** The posts of 云隙冒险团's article channel, the newest first. */
export const postPlans: PostPlan[] = [
  {
    author: '星野',
    hoursAgo: 5,
    title: '潮汐钟楼四人攻略：从进门到三阶段',
    essence: true,
    topped: true,
    reads: 412,
    likes: 17,
    body: `<p>开荒三晚，把能踩的坑都踩了一遍。这篇按阶段写，<strong>赶时间的直接看二阶段</strong>。感谢 @晚风 的复盘录像。</p>
<h2>进本之前</h2>
<ul><li><p>盾卫的抗寒堆到 <span style="color: #E72F50">40%</span>，不够就吃「姜汁面」</p></li><li><p>祭司带「回潮」，别带「镜湖」</p></li><li><p>每人两组抗寒药水，公会仓库第三页</p></li></ul>
[图 潮汐钟楼入口|入口左侧的石像可以当掩体]
<h2>二阶段：水球和漩涡</h2>
<p>水球要三个人分担。灯塔亮起来的时候<u>不要往左跑</u>，左边会刷漩涡。</p>
<ol><li><p>老K 拉住守钟人，面向外圈</p></li><li><p>半糖和风间在两点钟方向集合</p></li><li><p>听到钟声就散开</p></li></ol>
[图 二阶段站位|红圈是漩涡的刷新点]
<blockquote><p>死亡 14 次里有 9 次是漩涡，灯塔亮之前一定先喊人。</p></blockquote>
<hr><p>报名和分工在 #配队讨论 ，有不同打法的欢迎回帖。</p>`,
  },
  {
    author: '七海Nana',
    hoursAgo: 20,
    text: '团服的两版草稿，喜欢哪一版回复数字～ @阿狸不熬夜 来定稿！',
    pictures: ['团服草稿一', '团服草稿二', '配色参考'],
    reads: 236,
    likes: 15,
  },
  {
    author: '小满',
    hoursAgo: 31,
    title: '云海日出拍摄点位整理',
    reads: 128,
    likes: 9,
    body: `<p>六点前到观星台，镜头朝东偏北一点。</p>[图 云海日出|光圈随意，重点是早起]<p style="text-align: center">每周六早上一起去拍，六点 #随便聊聊 集合。</p>`,
  },
  {
    author: '深海鱼',
    hoursAgo: 52,
    text: '新版本的数值改动，官方列得很全，先码住。',
    link: { url: 'https://news.example/notes/echo-isles', title: '「回声群岛」版本更新说明' },
    reads: 97,
    likes: 4,
  },
  {
    author: '阿狸不熬夜',
    hoursAgo: 96,
    title: '公会仓库使用说明',
    reads: 301,
    likes: 8,
    body: `<h3>怎么拿</h3><p>药水和食物随便拿，装备先在 #冒险大厅 说一声。</p><h3>怎么放</h3><p>按页放：第一页装备，第二页材料，第三页药水。</p>`,
  },
]
