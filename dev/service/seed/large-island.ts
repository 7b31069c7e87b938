import { CHANNEL } from '../codes'
import type { World } from '../world'

interface Size {
  channels?: number
  /** By default one for every 20 channels. */
  groups?: number
  members?: number
  messages?: number
}

const WORDS = [
  '今晚',
  '团本',
  '缺一个',
  '输出',
  '来吗',
  '好的',
  '稍等',
  '两分钟',
  '这把稳了',
  '哈哈哈',
  '截图',
  '仓库',
  '药水',
]

/** A large island owned by the first account, for measuring speed; the messages stand in its first channel. */
export function addLargeIsland(
  world: World,
  { channels = 100, groups = Math.ceil(channels / 20), members = 1000, messages = 5000 }: Size,
) {
  const [owner] = world.accounts.keys()
  const island = world.addIsland({ title: '万人大厅', uid: owner ?? 0, description: '用来量速度的群。' })
  const uids = Array.from({ length: members }, (_, index) => {
    const { uid } = world.addAccount({ nickName: `团员${index + 1}`, device: index % 3, status: 1 })
    world.addMember(island, uid, { level: index % 30 })
    return uid
  })
  for (let index = 0; index < groups; index++) {
    island.groups.push({ id: world.nextNumber(), title: `分区 ${index + 1}` })
  }
  for (let index = 0; index < channels; index++) {
    const type = index % 10 === 9 ? CHANNEL.voice : CHANNEL.text
    const groupId = island.groups[Math.floor((index * groups) / channels)]?.id ?? 0
    world.addChannel(island, { title: `频道 ${index + 1}`, type, groupId })
  }
  const [first] = island.channels
  const start = Date.now() - messages * 20_000
  for (let index = 0; first && index < messages; index++) {
    const words = Array.from(
      { length: 1 + (index % 6) },
      (_, place) => WORDS[(index * 7 + place * 5) % WORDS.length],
    )
    world.addMessage(first, {
      uid: uids[(index * 13) % uids.length] ?? island.uid,
      content: words.join(' '),
      createTime: start + index * 20_000,
    })
  }
  return { islandId: island.id, channelId: first?.id, title: island.title }
}
