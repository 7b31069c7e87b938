import { likeArticle } from '@/core/api'
import { bus } from '@/core/bus'
import { LIKE_TYPE } from '@/core/constants'
import { showBindingMobile } from '@/core/sign-in/mobile-guard'
import { navigation } from '@/core/page/navigation'
import { openers } from '@/core/popups/openers'
import { useRequest } from '@/core/requests'
import { store } from '@/core/store'
import { toast } from '@/core/utils/feedback'
import { sharePost } from '../article/share'
import type { PostItem } from './post-item'

/** What the reader can do with a post from its place in a list. */
export function useItemActions(post: () => PostItem) {
  const { run } = useRequest()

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
    await run(async () => {
      const { countLike } = await likeArticle({ relatedId: item.ids, type: LIKE_TYPE.ARTICLE })
      item.liked = countLike > (item.countLike ?? 0) ? 1 : 0
      item.countLike = countLike
      // The view of a post takes the values for whatever it shows.
      if (navigation.current.params.articleId !== item.ids) return
      for (const key of ['liked', 'countLike'] as const) {
        bus.$emit('EVENTBUS_ARTICLE_DETAIL_UPDATE', { type: 'updateKey', options: { key, value: item[key] } })
      }
    })
  }

  const handleShare = () => sharePost(post())
  return { handleShowAll, handleLiked, handleShare }
}
