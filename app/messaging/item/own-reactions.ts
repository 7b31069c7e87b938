import { shallowReactive } from 'vue'
import { createReaction, deleteReaction, getChannelMessage } from '@/core/api'
import { useMarks } from '@/core/requests/marks'
import { store } from '@/core/store'
import type { MessageReaction } from '@/core/types'
import type { ViewMessage } from './message'

interface OwnReaction {
  hasClick: boolean
  /** Nobody had given this reaction, so the list needs an entry for it. */
  isNew: boolean
}

/**
 * The user's reactions on their way, by the ids of their messages and by the emoji. The messages themselves go on
 * holding what the service has.
 */
const onTheirWay = shallowReactive(new Map<string, Record<string, OwnReaction>>())
const change = useMarks<boolean>()

function withOwn(list: MessageReaction[], reaction: string, { hasClick, isNew }: OwnReaction) {
  if (list.some((one) => one.reaction === reaction))
    return list.map((one) => (one.reaction === reaction ? { ...one, hasClick } : one))
  return isNew ? [...list, { reaction, count: 1, hasClick }] : list
}

const storedIn = ({ cmtReaction }: ViewMessage) => cmtReaction?.reactionList ?? []

/** The reactions to a message, with the user's own as they were clicked last. */
export const reactionsOf = (item: ViewMessage): MessageReaction[] =>
  Object.entries(onTheirWay.get(item.ids ?? '') ?? {}).reduce(
    (list, [reaction, own]) => withOwn(list, reaction, own),
    storedIn(item),
  )

/** Gives a reaction, or takes the user's own back. */
export async function toggleReaction(item: ViewMessage, { reaction, hasClick }: MessageReaction) {
  const { ids: messageId = '', islandChannelId: channelId } = item
  const isUnderWay = reaction in (onTheirWay.get(messageId) ?? {})
  const isNew = !storedIn(item).some((one) => one.reaction === reaction)
  const from = Boolean(hasClick)
  const to = !from
  /** What the message held when the last call went out. */
  let before: ViewMessage['cmtReaction']

  await change(`${messageId} ${reaction}`, {
    from,
    to,
    show: (is) =>
      // A new reaction that is refused leaves no entry behind.
      onTheirWay.set(messageId, {
        ...onTheirWay.get(messageId),
        [reaction]: { hasClick: is, isNew: isNew && is === to },
      }),
    send(is) {
      before = item.cmtReaction
      return is
        ? createReaction({ messageId, reaction })
        : deleteReaction({ messageId, userId: store.state.user.user.uid, reaction })
    },
    async read() {
      const now = await getChannelMessage({ channelId, messageId })
      return now?.cmtReaction?.reactionList?.some((one) => one.reaction === reaction && one.hasClick) ?? false
    },
  })
  // The call for the first click also settles the clicks that came after it.
  if (isUnderWay) return
  const { [reaction]: own, ...others } = onTheirWay.get(messageId)!
  // If the broker has updated the message already, that holds.
  if (item.cmtReaction === before) {
    const reactionList = withOwn(storedIn(item), reaction, { hasClick: own!.hasClick, isNew: own!.hasClick })
    item.cmtReaction = { reactionList }
  }
  onTheirWay.set(messageId, others)
}
