import { WEB_HOST } from '@/core/constants'
import { navigation } from '@/core/page/navigation'
import { openers } from '@/core/popups/openers'
import type { ArticleComment, Channel } from '@/core/types'
import { followLink } from '../article/links'
import type { ChannelPlace } from '../article/marks'
import { mentionMenu } from './mention-menu'

interface Surroundings {
  item: ArticleComment
  /** The channel of the post. */
  articleChannel: Partial<Channel>
  /** What the reader may do in the island. */
  islandPermission: string
}

/** Where the names and links of a comment lead. `left` is told when that is somewhere else in the client. */
export function commentLinks(comment: () => Surroundings, left: () => void) {
  function link(event: Event | undefined, address: string) {
    const { item, articleChannel } = comment()
    if (followLink(event, address, articleChannel, item.uid)) left()
  }
  const user = (event: MouseEvent, uid: string) =>
    void openers.showUserInfo({ event, options: { uid, islandId: comment().item.islandId, isPrivate: true } })
  function userMenu(event: MouseEvent, uid: string, nickName: string) {
    event.preventDefault()
    event.stopPropagation()
    const { item, islandPermission: permission } = comment()
    const openCard = () => user(event, uid)
    const list = mentionMenu({ uid, nickName, islandId: item.islandId ?? 0, permission, openCard })
    void openers.showContextMenu({ event, list })
  }
  const channel = ({ channelId }: ChannelPlace) =>
    void navigation.push(`/channel/${comment().item.islandId}/${channelId}`)

  return {
    /** What `MarkedText` tells of its text. */
    inText: { link, user, userMenu, channel },
    toPost() {
      const { islandId, channelId, articleIds } = comment().item
      link(undefined, `${WEB_HOST}/channel/${islandId}/${channelId}/${articleIds}`)
    },
  }
}
