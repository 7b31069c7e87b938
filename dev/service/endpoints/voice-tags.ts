import { ITEM } from '../codes'
import type { Call, Endpoints } from '../http'
import { islandOf } from '../lookup'
import { perWorld } from '../world'

const TAGS = [
  { ids: '9001', title: '主持', color: '#E8853A' },
  { ids: '9002', title: '指挥', color: '#3A8EE8' },
  { ids: '9003', title: '嘉宾', color: '#9B5DE5' },
]

/** Each member's tag, by island and user. */
const given = perWorld(() => new Map<string, string>())

function give(call: Call, ids: string) {
  const { id: islandId } = islandOf(call)
  const uid = Number(call.fields.userId)
  given(call.world).set(`${islandId}-${uid}`, ids)
  const { title = '', color = '' } = TAGS.find((tag) => tag.ids === ids) ?? {}
  call.publish.island(islandOf(call), ITEM.voiceTag, {
    islandId,
    uid,
    voiceTagIds: ids,
    voiceTagTitle: title,
    voiceTagColor: color,
  })
}

export const voiceTags: Endpoints = {
  '/island/v4/voice/tags': () => TAGS,
  '/island/v4/voice/tag/member': (call) => ({
    voiceTagIds: given(call.world).get(`${islandOf(call).id}-${call.fields.userId}`) ?? '',
  }),
  '/island/v4/voice/tag/addMember': (call) => give(call, call.fields.tagId ?? ''),
  '/island/v4/voice/tag/remMember': (call) => give(call, ''),
}
