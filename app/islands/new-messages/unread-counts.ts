import { watch } from 'vue'
import { getIslandChannels, ISLAND_MQTT_SUB_TYPE } from '@/core/api'
import { useBus } from '@/core/bus'
import { isRefused } from '@/core/requests/outcome'
import { useTimers } from '@/core/page/lifetime'
import { latest } from '@/core/requests'
import type { Channel } from '@/core/types'
import type { Column } from '../channel-list/column'
import { isGadget } from '../channel-list/groups'

/** What happens while the counts are asked for has them asked for once more, after a quiet moment. */
const QUIET_MS = 1000
/** Where it never gets quiet, so much later. */
const PATIENCE_MS = 5000
/** An item that comes so soon after an answer may be in its counts. */
const LAG_MS = 500
/** So often at most, one after the other. */
const MOST_REPEATS = 5

const { system, chat, article, delete_chat: withdrawn } = ISLAND_MQTT_SUB_TYPE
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

  function noteFewer(channelId: number) {
    if (channelId === route.channelId) return
    note(channelId)
    if (findChannel(channelId)?.countUnreadMessage) recountLater()
  }

  /** The newest message that came into the open channel. */
  let newestHere: string | undefined
  useBus('MQTT_CHANNEL_MESSAGE_ARRIVED', ({ subType, msg }) => {
    const channelId = msg.islandChannelId || msg.channelId
    if (COUNTED.includes(subType)) {
      note(channelId)
      if (Number(channelId) === route.channelId && 'ids' in msg) newestHere = msg.ids
      if (performance.now() - countedAt < LAG_MS) repeatLater()
    }
    // Whether the user had read it only the service knows.
    else if (subType === withdrawn) noteFewer(Number(channelId))
  })
  // A mark may take its time, and meanwhile the counts have come as they were before it.
  useBus('CHANNEL_MARKED_READ', noteFewer)
  watch(
    () => route.channelId,
    (_, left) => {
      const last = newestHere
      newestHere = undefined
      if (!left) return
      // Its read mark is on its way, unless the user was still among older messages.
      note(left)
      after(QUIET_MS, () => {
        const channel = findChannel(left)
        if (last && channel && channel.latestReadMessageIds !== last) recountLater()
      })
    },
    // An item may follow at once.
    { flush: 'sync' },
  )

  let cancelRepeat = () => {}
  let repeats = 0
  /** When the last counts of the service were shown. */
  let countedAt = -Infinity
  /** Asks what may be missing once it has become quiet: in a lively island there is always something. */
  function askLater(latest = performance.now() + PATIENCE_MS) {
    const seen = news
    cancelRepeat()
    cancelRepeat = after(QUIET_MS, () => {
      if (news === seen || performance.now() >= latest) void ask()
      else askLater(latest)
    })
  }

  function repeatLater() {
    if (repeats++ < MOST_REPEATS) askLater()
  }

  /** Takes the service's counts over, but for channels in which something has changed since the question. */
  async function ask(): Promise<void> {
    cancelRepeat()
    const islandId = shownIslandId.value
    if (!islandId) return
    const asked = news
    const isOld = (id: number) => (newest.get(id) ?? 0) <= asked
    try {
      const reply = await request.run(() => getIslandChannels({ islandId }, { allowToastCode: [] }))
      if (!reply || shownIslandId.value !== islandId) return
      const isSame = (channel: Channel) =>
        FIELDS.every((field) => findChannel(channel.id)?.[field] === channel[field])
      const shown = groupList.value.flatMap(({ channelList }) =>
        channelList.filter((entry) => !isGadget(entry)),
      )
      if (shown.length !== reply.value.list.length || !reply.value.list.every(isSame)) return reload()
      const others = reply.value.list.filter(({ id }) => id !== route.channelId)
      for (const { id, countUnreadMessage } of others) {
        const channel = findChannel(id)
        if (channel && isOld(id)) channel.countUnreadMessage = countUnreadMessage
      }
      countedAt = performance.now()
      if (!others.every(({ id }) => isOld(id))) repeatLater()
    } catch (error) {
      if (isRefused(error)) repeatLater()
      else cancelRepeat = after(PATIENCE_MS, () => void ask())
    }
  }

  function recount() {
    repeats = 0
    void ask()
  }
  function recountLater() {
    repeats = 0
    askLater()
  }

  return {
    /** Grows with whatever an answer on its way may lack. */
    news: () => news,
    /** From now on live items arrive, but not those of the moment before. */
    noteGap: () => void news++,
    /** The counts of another answer show. */
    noteCounts() {
      countedAt = performance.now()
      repeats = 0
    },
    recount,
    recountLater,
  }
}
