import type { BotInviteInfo } from '../../../app/core/api'
import type { CardPart } from '../../../app/messaging/cards/card'
import { ITEM, MESSAGE, PERMISSION, STATUS } from '../codes'
import { refuse, type Call, type Endpoints } from '../http'
import { islandFor } from '../lookup'
import { parseHex } from '../permissions'
import { facesIn, memberRecord, messageRecord } from '../records'
import type { Channel, Island, Message } from '../types'
import { perWorld, type World } from '../world'

/** What a member writes to have the bot send its card. */
const COMMAND = '/报名'
const HOUR = 3_600_000

interface Answer {
  isComing: boolean
  isReminded: boolean
  jobs: string
  note: string
}

/** A raid for which people sign up on a card. */
interface Raid {
  start: number
  changed: number
  answers: Map<number, Answer>
}

/** The raids by the message that holds their card. */
const raids = perWorld(() => new Map<string, Raid>())

const clock = (time: number) => new Date(time).toLocaleTimeString('zh-CN')
const md = (content: string) => ({ type: 'kivo-md', content })
const button = (name: string, action: string, value = '', more: Partial<CardPart> = {}): CardPart => ({
  name,
  interactCustomId: value || action,
  click: { action, value },
  ...more,
})

const FORM = {
  title: '给团长留言',
  elements: [
    { key: 'name', title: '角色名', rows: 1, placeholder: '游戏里的名字', minChar: 2, maxChar: 10 },
    { key: 'note', title: '想说的话', rows: 3, placeholder: '几点能到、缺什么装备', maxChar: 100 },
  ],
}

/** The card with every kind of part and button. */
function partsOf({ origin }: World, { start, changed, answers }: Raid): CardPart[] {
  const photo = (name: string) => ({ src: `${origin}/picture/photo/${encodeURIComponent(name)}.png` })
  const coming = [...answers].filter(([, { isComing }]) => isComing)
  const said = [...answers].flatMap(([uid, { isReminded, jobs, note }]) => [
    ...(isReminded ? [`<@!${uid}> 开始前会收到提醒`] : []),
    ...(jobs ? [`<@!${uid}> 可以打：${jobs}`] : []),
    ...(note ? [`<@!${uid}> 留言：${note}`] : []),
  ])
  return [
    { type: 'header', text: { content: '潮汐钟楼 · 开荒第一夜' } },
    {
      type: 'section',
      text: md('推荐等级 **62**，打法见 https://www.kivo.example/s/1001\n第一次来也没关系，团长会在语音里讲'),
    },
    {
      type: 'section',
      text: {
        type: 'paragraph',
        cols: 3,
        fields: [md('**集合**\n语音「团本一队」'), md('**时长**\n约两小时'), md('**分配**\n按需优先')],
      },
    },
    { type: 'countdown', style: 'day', endTime: start },
    { type: 'divider' },
    {
      type: 'section',
      text: md(
        `**已报名 ${coming.length} 人**\n${coming.map(([uid]) => `<@!${uid}>`).join(' ') || '还没有人'}`,
      ),
      accessory: button('参加 / 退出', 'call_back', 'join', { type: 'button', color: 'green' }),
    },
    ...said.map((line) => ({ type: 'section', text: md(line) })),
    {
      type: 'list-selector',
      interactCustomId: 'jobs',
      placeholder: '选择能打的位置',
      min: 1,
      max: 2,
      elements: [
        { name: '坦克', desc: '需要抗寒套装' },
        { name: '治疗', desc: '至少两名' },
        { name: '输出' },
        { name: '替补', desc: '有人掉线时顶上' },
      ],
    },
    {
      type: 'button-group',
      elements: [
        button('给团长留言', 'form', 'note', { color: 'blue', form: FORM }),
        button('复制口令', 'copy_content', '潮汐钟楼-0830', { color: 'purple' }),
        button('看攻略', 'link_url', 'https://example.com/tide', { color: 'orange' }),
        button('提醒我', 'call_back', 'remind', { color: 'grey' }),
        button('取消活动', 'call_back', 'cancel', { color: 'red', disabled: true }),
        button('分组中', 'call_back', 'groups', { loading: true }),
        button('刷新', 'call_back', 'refresh'),
      ],
    },
    {
      type: 'section',
      align: 'left',
      text: { content: '掉落一览\n钟楼指针、潮汐护符、<稀有> 坐骑「逆流」' },
      accessory: { type: 'image', ...photo('钟楼指针') },
    },
    { type: 'image', ...photo('潮汐钟楼') },
    { type: 'image-group', elements: ['一号机关', '二号机关', '首领房间'].map(photo) },
    {
      type: 'video',
      title: '首领转阶段演示',
      src: `${origin}/outside/overlay.webm`,
      cover: photo('转阶段').src,
    },
    { type: 'countdown', style: 'hour', title: '报名截止', endTime: String(start - 2 * HOUR) },
    {
      type: 'remark',
      elements: [photo('小Ki'), { content: '由小Ki助手整理' }, md(`· *${clock(changed)} 更新*`)],
    },
  ]
}

/** What the card's message carries now. */
function cardFields(world: World, island: Island, raid: Raid) {
  const card = { title: '周五团本报名', theme: 'indigo', components: partsOf(world, raid) }
  const mentionUsers = [...raid.answers.keys()].map((uid) => facesIn(world, island, uid))
  return { cardJson: JSON.stringify(card), mentionUsers }
}

/** Lets the island's bot answer a message that is a command. */
export function answerCommand(
  { world, publish }: Pick<Call, 'world' | 'publish'>,
  { island, channel }: { island: Island; channel: Channel },
  { content }: Message,
) {
  const bot = [...island.members.keys()].find((uid) => world.accounts.get(uid)?.bot)
  if (content.trim() !== COMMAND || !bot) return
  const raid = { start: Date.now() + 27 * HOUR, changed: Date.now(), answers: new Map<number, Answer>() }
  const message = world.addMessage(channel, {
    uid: bot,
    type: MESSAGE.card,
    extra: cardFields(world, island, raid),
  })
  raids(world).set(message.ids, raid)
  publish.channel(island, channel, ITEM.chat, messageRecord(world, island, channel, message))
}

interface Interaction {
  interactCustomId?: string
  formData?: { value: string }[]
  listData?: { name: string }[]
}

/** What the answer of a user becomes; an interaction that changes nothing gives nothing. */
function changeBy(
  { formData, interactCustomId, listData }: Interaction,
  { isComing, isReminded }: Answer,
): Partial<Answer> | undefined {
  if (listData) return { jobs: listData.map(({ name }) => name).join('、') }
  if (formData) return { note: formData.map(({ value }) => value).join(' ') }
  switch (interactCustomId) {
    case 'join':
      return { isComing: !isComing }
    case 'remind':
      return { isReminded: !isReminded }
    case 'refresh':
      return {}
  }
  return undefined
}

const botOf = ({ fields, world }: Pick<Call, 'fields' | 'world'>) => {
  const account = world.accounts.get(Number(fields.botUid))
  return account?.bot ? account : refuse(STATUS.refused, '机器人不存在')
}

export const bots: Endpoints = {
  '/g/v1/message/card/interact'({ fields, user, world, publish }) {
    const place = world.message(fields.msgId ?? '')
    const raid = place && raids(world).get(place.message.ids)
    if (!raid) return
    const { island, channel, message } = place
    const known = raid.answers.get(user.uid) ?? {
      isComing: false,
      isReminded: false,
      jobs: '',
      note: '',
    }
    const change = changeBy(JSON.parse(fields.body || '{}') as Interaction, known)
    if (!change) return
    raid.answers.set(user.uid, { ...known, ...change })
    raid.changed = Date.now()
    Object.assign(message, { edited: true, extra: cardFields(world, island, raid) })
    publish.channel(island, channel, ITEM.editMessage, messageRecord(world, island, channel, message))
  },
  '/bot/invite/info'(call): BotInviteInfo {
    botOf(call)
    return {
      authRange: 3,
      allow: true,
      permissionList: [
        { value: PERMISSION.SEND_MESSAGES, desc: '在频道里发送消息和卡片' },
        { value: PERMISSION.MENTION, desc: '提醒全体成员和身份组' },
        { value: PERMISSION.MANAGE_MESSAGES, desc: '置顶和撤回消息' },
      ],
    }
  },
  /** The bot holds what it was granted as a role of its own. */
  '/island/v4/island/bot/join'(call) {
    const { fields, publish, world } = call
    const island = islandFor(call, PERMISSION.ADMINISTRATOR)
    const { nickName: title, uid } = botOf(call)
    const known = island.members.get(uid)
    const member = known ?? world.addMember(island, uid)
    const role = island.roles.find((one) => member.roleIds.includes(one.id) && one.title === title)
    const permission = parseHex(fields.permission)
    if (role) role.permission = permission
    else {
      const id = world.nextNumber()
      for (const other of island.roles) other.level++
      island.roles.push({ id, title, permission, level: 1, color: '', fancyColor: '', description: '' })
      member.roleIds.push(id)
    }
    if (!known) publish.island(island, ITEM.memberJoin, memberRecord(world, island, uid))
  },
}
