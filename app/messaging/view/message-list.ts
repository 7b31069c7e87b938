import { ref, toRaw } from 'vue'
import type { ChannelMessage } from '@/core/types'
import { isAfter, MESSAGE_IMAGE_BOX, toViewMessage, type Size, type ViewMessage } from '../item'

/** A closer message of the same sender stands without avatar and name. */
const MESSAGE_FOLD_WINDOW_MS = 300_000

const dayOf = (time: number) => new Date(time).toDateString()

const isSame = (one: Partial<ChannelMessage>, other: Partial<ChannelMessage>) =>
  Boolean((one.ids && one.ids === other.ids) || (one.tk && one.tk === other.tk && one.uid === other.uid))

/** Whether a message belongs behind another. Local copies stand where they were written. */
const isBehind = ({ ids }: Partial<ChannelMessage>, other: Partial<ChannelMessage>) =>
  !ids || !other.ids || isAfter(ids, other.ids)

/**
 * The messages of a channel that a view holds, oldest first. `firstUnreadAfter` is the last message that the user had
 * read when there was something new; the message behind it gets the mark of the first new one. Pictures and videos are
 * fitted into `box`.
 */
export function createMessageList(firstUnreadAfter = '', box: Size = MESSAGE_IMAGE_BOX) {
  const toView = (message: ChannelMessage) => toViewMessage(message, box)
  const messages = ref<ViewMessage[]>([])

  /** Looks a message's neighbours over again after a change of its surroundings. */
  function connect(place: number) {
    const message = messages.value[place]
    if (!message) return
    const previous = messages.value[place - 1]
    const { ids } = message
    message.fold =
      previous !== undefined &&
      previous.uid === message.uid &&
      message.createTime - previous.createTime < MESSAGE_FOLD_WINDOW_MS
    message.isFirstOfDay = !previous || dayOf(previous.createTime) !== dayOf(message.createTime)
    message.isFirstNew = Boolean(
      firstUnreadAfter &&
      ids &&
      previous?.ids &&
      isAfter(ids, firstUnreadAfter) &&
      !isAfter(previous.ids, firstUnreadAfter),
    )
  }

  function connectFrom(start: number, end: number) {
    for (let place = start; place < end; place++) connect(place)
  }

  /** Searches pass by the reactive wrappers, which cost more than the search. */
  function find(message: Partial<ChannelMessage>): ViewMessage | undefined {
    return messages.value[toRaw(messages.value).findLastIndex((known) => isSame(known, message))]
  }

  const unknown = (page: ChannelMessage[]) =>
    page.filter((message) => !find(message)).map((one) => toView(one))

  return {
    messages,
    find: (ids: string) => messages.value.find((message) => message.ids === ids),
    first: () => messages.value.find(({ ids }) => ids),
    last: () => messages.value.findLast(({ ids }) => ids),

    /** Shows a page, and behind it what `arrived` while the page was on its way. */
    replace(page: ChannelMessage[], arrived: ViewMessage[] = []) {
      const later = arrived.filter((message) => !page.some((one) => isSame(one, message)))
      messages.value = [...page.map((message) => toView(message)), ...later]
      connectFrom(0, messages.value.length)
    },
    prepend(page: ChannelMessage[]) {
      const added = unknown(page)
      messages.value.unshift(...added)
      connectFrom(0, added.length + 1)
    },
    append(page: ChannelMessage[]) {
      const start = messages.value.length
      messages.value.push(...unknown(page))
      connectFrom(start, messages.value.length)
    },

    /**
     * Takes a message over as it arrives. The service's copy of a known one fills that in, where it stands; gives
     * whether the message is new.
     */
    put(message: ChannelMessage): boolean {
      const known = find(message)
      if (known) {
        const { key, createTime, fold, isFirstNew, isFirstOfDay, thumb } = known
        // A picture that shows already is not loaded again from its new address.
        const kept = { key, createTime, fold, isFirstNew, isFirstOfDay, ...(thumb ? { thumb } : {}) }
        Object.assign(known, toView(message), kept)
        return false
      }
      let place = messages.value.length
      while (place > 0 && !isBehind(message, messages.value[place - 1]!)) place--
      messages.value.splice(place, 0, toView(message))
      connectFrom(place, Math.min(place + 2, messages.value.length))
      return true
    },

    /** Changes a message that the list holds. */
    patch(ids: string | undefined, fields: Partial<ViewMessage>) {
      const message = messages.value.find((known) => ids && known.ids === ids)
      if (message) Object.assign(message, fields)
    },

    /** Takes messages out; replies to them, also to those before the list, show that they were withdrawn. */
    remove(isGone: (message: ViewMessage) => boolean) {
      for (let place = messages.value.length - 1; place >= 0; place--) {
        const message = messages.value[place]!
        if (isGone(message)) {
          messages.value.splice(place, 1)
          connect(place)
        } else if (message.referencedMessage && isGone(message.referencedMessage as ViewMessage)) {
          message.referencedMessage = null
        }
      }
    },

    /** Drops what stands behind a message of the service, except for what the user could not send. */
    cutBehind(ids: string) {
      messages.value = messages.value.filter((message) => !message.ids || !isAfter(message.ids, ids))
    },
    keepFirst(count: number) {
      messages.value.splice(count)
    },
    keepLast(count: number) {
      messages.value.splice(0, Math.max(0, messages.value.length - count))
      connect(0)
    },
  }
}

export type MessageList = ReturnType<typeof createMessageList>
