import { getChannelDetail } from '@/core/api'
import { CHANNEL_TYPE } from '@/core/constants'
import { navigation } from '@/core/page/navigation'
import { openers } from '@/core/popups/openers'
import { typedReports } from '@/core/report'
import { useRequest } from '@/core/requests'
import { store } from '@/core/store'
import type { Channel, Island } from '@/core/types'
import { showModal } from '@/core/utils/feedback'
import { dealKivoLink, toUrl } from '@/core/utils/links'
import type { ChannelPlace } from './marks'
import type { ArticleIslandInfo } from './article-island'

const IN_POST = 2

/** Follows a link that somebody has put into a post or a comment; gives true when it led somewhere in the client. */
export function followLink(
  event: Event | undefined,
  webLink: string,
  { islandId, groupId, groupTitle, id: channelId }: Partial<Channel>,
  chatUid: number,
): boolean | undefined {
  typedReports.VIEW_WEBLINK({
    source: IN_POST,
    webLink,
    groupId: islandId,
    groupListId: groupId,
    groupListTitle: groupTitle,
    channelId,
    chatUid,
  })
  return dealKivoLink(webLink, event)
}

/** The address from which a post says that it was taken, unless it leads to something else than a page. */
export function sourceAddress(text = ''): string | undefined {
  const url = text.trim() ? toUrl(text) : undefined
  return url && ['http:', 'https:', 'kivolive:'].includes(url.protocol) ? url.href : undefined
}

async function joinVoice({ id: channelId, title }: Channel) {
  const { confirm } = await showModal({
    title: '进入语音频道',
    content: `确认要进入「${title}」吗？`,
    confirmText: '立即进入',
    cancelText: '拒绝',
  })
  if (confirm) await store.dispatch('JOIN_VOICE_CHANNEL', { channelId })
}

/** Goes to a channel that a post names; a visitor gets to know the post's island first. */
export async function joinChannel(
  { islandId, channelId }: ChannelPlace,
  { island, isMember }: ArticleIslandInfo,
): Promise<void> {
  if (!store.state.user.user.uid) return void openers.login()
  // Until the island is known, nobody knows a visitor.
  if (island.id && !isMember)
    return void openers.showIslandCard({ island: island as Island, presetChannelId: channelId })
  const { current } = navigation
  let channel: Channel | undefined
  await useRequest().run(async () => (channel = (await getChannelDetail({ channelId })).channel))
  // Who has gone elsewhere meanwhile stays there.
  if (!channel || navigation.current !== current) return
  if (channel.type === CHANNEL_TYPE.VOICE) await joinVoice(channel)
  else await navigation.push(`/channel/${islandId}/${channelId}`)
}
