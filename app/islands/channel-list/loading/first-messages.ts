import { getChannelMessages } from '@/core/api'
import { keptPins } from '@/core/messages/kept-pins'
import { IslandMsgCache } from '@/core/messages/message-cache'

/** An island waits so long for the messages that are to appear with it. */
const PATIENCE = 300

const readMessages = (islandId: number, channelId: number) =>
  IslandMsgCache.readMsgList({ islandId, channelId }, async () => {
    const { list } = await getChannelMessages({ channelId, around: '' }, { allowToastCode: [] })
    return list
  }).catch(() => {})

/** Has the newest messages of a channel ready when its view opens, which otherwise loads them itself. */
export async function prepareMessages(islandId: number, channelId: number): Promise<void> {
  if (!channelId || IslandMsgCache.getMsgList({ islandId, channelId })) return
  const patience = new Promise<void>((end) => setTimeout(end, PATIENCE))
  const pins = keptPins.read(channelId).catch(() => {})
  await Promise.race([Promise.all([readMessages(islandId, channelId), pins]), patience])
}

/**
 * Messages kept while an island's live items had stopped may be outdated. Only the channel that opens keeps its own:
 * its view asks what has changed once the items come again.
 */
export function dropOldMessages(islandId: number, channelId: number): void {
  const msgList = IslandMsgCache.getMsgList({ islandId, channelId })
  IslandMsgCache.clearMsgList({ islandId })
  if (msgList) IslandMsgCache.setMsgList({ islandId, channelId, msgList })
}
