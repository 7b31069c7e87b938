import { bus } from '@/core/bus'
import { showBindingMobile } from '@/core/sign-in/mobile-guard'
import { navigation } from '@/core/page/navigation'
import { openers } from '@/core/popups/openers'
import { store } from '@/core/store'
import { toast } from '@/core/utils/feedback'
import { useLikes } from '../article/likes'
import { sharePost } from '../article/share'
import type { PostItem } from './post-item'

/** What the reader can do with a post from its place in a list. */
export function useItemActions(post: () => PostItem) {
  const { likePost } = useLikes()

  function handleShowAll() {
    const { islandId, channelId, ids } = post()
    if (navigation.current.params.articleId === ids) return
    void navigation.push(`/channel/${islandId}/${channelId}/${ids}?fromPage=1`)
  }

  async function handleLiked() {
    if (!store.state.user.user.uid) return void openers.login()
    if (showBindingMobile()) return
    if (!store.state.island.isMember) return toast('尚未加入群')
    const item = post()
    await likePost(item)
    // The view of a post takes the values for whatever it shows.
    if (navigation.current.params.articleId !== item.ids) return
    for (const key of ['liked', 'countLike'] as const) {
      bus.$emit('EVENTBUS_ARTICLE_DETAIL_UPDATE', { type: 'updateKey', options: { key, value: item[key] } })
    }
  }

  const handleShare = () => sharePost(post())
  return { handleShowAll, handleLiked, handleShare }
}
