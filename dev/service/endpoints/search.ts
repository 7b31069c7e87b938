import { MESSAGE, PERMISSION } from '../codes'
import type { Call, Endpoints } from '../http'
import { islandOf } from '../lookup'
import { pageOf } from '../paging'
import { mayIn } from '../permissions'
import { facesIn, memberRecord, messageRecord } from '../records'
import type { Island } from '../types'

const FIRST_HITS = 3
const ALL = -1

function findMessages({ fields, user, world }: Call, island: Island) {
  const keyword = (fields.keyword ?? '').toLowerCase()
  const channelId = Number(fields.channelId ?? ALL)
  const type = Number(fields.messageType ?? ALL)
  return island.channels
    .filter(({ id }) => channelId === ALL || id === channelId)
    .filter((channel) => mayIn(island, channel, user.uid, PERMISSION.VIEW_CHANNEL))
    .flatMap((channel) => {
      const hits = channel.messages.filter((message) => {
        const text = message.type === MESSAGE.file ? message.resourceJson : message.content
        return (type === ALL || message.type === type) && text.toLowerCase().includes(keyword)
      })
      return hits.map((message) => ({
        ...messageRecord(world, island, channel, message, user.uid),
        channelName: channel.title,
        author: facesIn(world, island, message.uid),
        createTimeMs: message.createTime,
      }))
    })
    .sort((a, b) => b.createTimeMs - a.createTimeMs)
}

function findMembers({ fields, user, world }: Call, island: Island) {
  const keyword = (fields.keyword ?? '').toLowerCase()
  return [...island.members.keys()]
    .map((uid) => memberRecord(world, island, uid, user.uid))
    .filter(({ nickName }) => nickName.toLowerCase().includes(keyword))
    .map((member) => ({ ...member, nickNameColor: member.color, nickNameFancyColor: member.fancyColor }))
}

const firstOf = <T>(hits: T[]) => ({ list: hits.slice(0, FIRST_HITS), total: hits.length })

export const search: Endpoints = {
  '/g/v1/island/multi/search'(call) {
    const island = islandOf(call)
    return {
      userRes: firstOf(findMembers(call, island)),
      messageRes: firstOf(findMessages(call, island)),
      articleRes: firstOf([]),
    }
  },
  '/g/v1/message/search'(call) {
    const hits = findMessages(call, islandOf(call))
    const { list, context } = pageOf(hits, call.fields.pageToken, Number(call.fields.size) || 20)
    return { list, total: hits.length, pageToken: context }
  },
}
