import { watch } from 'vue'
import { getIslandChannels, ISLAND_MQTT_SUB_TYPE } from '@/core/api'
import { useBus } from '@/core/bus'
import { useTimers } from '@/core/lifetime'
import { latest } from '@/core/requests'
import type { Channel } from '@/core/types'
import type { Column } from '../channel-list/column'
import { isGadget } from '../channel-list/groups'

const ASK_AGAIN_MS = 1000
const MOST_TIMES = 3

const { system, chat, article } = ISLAND_MQTT_SUB_TYPE
const COUNTED: number[] = [system, chat, article]

/** By these a channel is known in the list. */
const FIELDS = ['title', 'groupId', 'sort'] as const

/**
 * Brings the unread counts in line with the service where the list and the live items may have missed something. When
 * it was more than that, `reload` follows.
 */
export function useUnreadCounts(
  { route, shownIslandId, groupList, findChannel }: Column,
  reload: () => void,
) {
  const { after } = useTimers()
  const request = latest()
  let news = 0
  /** When something last changed what is unread in a channel, counted in `news`. */
  const newest = new Map<number, number>()
  const note = (channelId: unknown) => void newest.set(Number(channelId), ++news)

  useBus('MQTT_CHANNEL_MESSAGE_ARRIVED', ({ subType, msg }) => {
    if (COUNTED.includes(subType)) note(msg.islandChannelId || msg.channelId)
  })
  watch(
    () => route.channelId,
    // Its read mark is on its way.
    (_, left) => note(left),
  )

  /** Takes the service's counts over, but for channels in which something has changed since the question. */
  async function recount(times = MOST_TIMES): Promise<void> {
    const islandId = shownIslandId.value
    if (!islandId || !times) return
    const asked = news
    const again = () => void after(ASK_AGAIN_MS, () => recount(times - 1))
    try {
      const reply = await request.run(() => getIslandChannels({ islandId }, { allowToastCode: [] }))
      if (!reply || shownIslandId.value !== islandId) return
      const isSame = (channel: Channel) =>
        FIELDS.every((field) => findChannel(channel.id)?.[field] === channel[field])
      const shown = groupList.value.flatMap(({ channelList }) =>
        channelList.filter((entry) => !isGadget(entry)),
      )
      if (shown.length !== reply.value.list.length || !reply.value.list.every(isSame)) return reload()
      for (const { id, countUnreadMessage } of reply.value.list) {
        const channel = findChannel(id)
        const isOld = (newest.get(id) ?? 0) <= asked
        if (channel && isOld && id !== route.channelId) channel.countUnreadMessage = countUnreadMessage
      }
      if (news > asked) again()
    } catch {
      again()
    }
  }

  return {
    /** Grows with whatever an answer on its way may lack. */
    news: () => news,
    /** From now on live items arrive, but not those of the moment before. */
    noteGap: () => void news++,
    recount,
  }
}
