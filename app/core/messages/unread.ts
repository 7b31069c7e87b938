import { ref, shallowReactive } from 'vue'
import type { Channel } from '../types'

/** Unread messages by channel, of all islands that the user has seen; `step` tells how new a count is. */
const counts = shallowReactive(new Map<number, { count: number; step: number }>())
/** The channels before the user's eyes: nothing in them is new. */
const reading = new Set<number>()
/** Grows when the counts may be wrong, so that the service has to be asked. */
const doubts = ref(0)
/** Numbers changes and questions to the service, to tell which came first. */
let steps = 0
/** The last change that an answer may lack, or hold already, if the service counted at about that time. */
let unsure = 0

const countIn = (channelId: number) => counts.get(channelId)?.count ?? 0
const set = (channelId: number, count: number) => void counts.set(channelId, { count, step: ++steps })

/** How many messages are new to the user in each channel. Nothing else keeps or changes these counts. */
export const unread = {
  in: countIn,
  doubts,

  /** A message has come. */
  add(channelId: number) {
    if (reading.has(channelId)) return
    set(channelId, countIn(channelId) + 1)
    unsure = steps
  },
  /** The user has read everything, wherever that was. */
  clear: (channelId: number) => set(channelId, 0),
  /** The user reads whatever comes, until the function that this gives is called. */
  read(channelId: number) {
    reading.add(channelId)
    set(channelId, 0)
    return () => {
      reading.delete(channelId)
      set(channelId, 0)
    }
  },

  /** Something was withdrawn, or a read mark has arrived late: how much is left only the service knows. */
  lessen(channelId: number) {
    set(channelId, countIn(channelId))
    if (countIn(channelId)) doubts.value++
  },
  /** Messages may have been missed. */
  doubt() {
    unsure = ++steps
    doubts.value++
  },

  /** Begins a question to the service. */
  ask() {
    const asked = ++steps
    let isWhole = true
    return {
      /** Takes the answer over, but for channels in which something has changed since the question. */
      take(channels: Pick<Channel, 'id' | 'countUnreadMessage'>[]) {
        for (const { id, countUnreadMessage: count = 0 } of channels) {
          if (reading.has(id)) continue
          if ((counts.get(id)?.step ?? 0) > asked) isWhole = false
          else counts.set(id, { count, step: asked })
        }
      },
      isOutdated: () => !isWhole || unsure > asked,
    }
  },
}

export type UnreadQuestion = ReturnType<typeof unread.ask>
