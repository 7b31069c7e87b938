/** Asks an island's channels and friends for help with a post. */
import { IMAGE_HOST, settings } from '@/core/constants'
import { shareAction, toIslandChannel, toMiniProgram } from '../kit'
import { isNewerClientVersion } from '../runtime/navigation'
import type { HelpPost } from './api'

const RELATED_TYPE = 1
/** Hosts before this one share into the island only. */
const FIRST_WITH_SHEET = '2.5.0'

export const SHARE_PICTURE = `${IMAGE_HOST}three_kingdoms_deploy/share_img.png`

const request = ({ nickName }: HelpPost) => `${nickName}求助如何配将，请兄弟们帮忙看看`

/**
 * The island id goes in twice, as the source of the share and in the link that leads back to the
 * post's detail view.
 */
const toIsland = (post: HelpPost, islandId = '') =>
  toIslandChannel({
    sourceIslandId: islandId,
    imageUrl: SHARE_PICTURE,
    content: request(post),
    relatedType: RELATED_TYPE,
    jumpUrl: `kivolive://gadget/21?path=detail&id=${post.id}&islandId=${islandId}`,
  })

/**
 * Acts at once instead of offering a sheet, with a callback that has nothing to do.
 */
export const shareIntoIsland = (post: HelpPost, islandId?: string) => toIsland(post, islandId).act(() => {})

export async function sharePost(post: HelpPost, islandId?: string): Promise<void> {
  // The version check is a promise and has to be awaited, as the promise itself would always count
  // as true. An older host ends here, before the way to friends is built.
  if (!(await isNewerClientVersion(FIRST_WITH_SHEET))) return void shareIntoIsland(post, islandId)
  const toFriend = toMiniProgram({
    imageUrl: SHARE_PICTURE,
    title: request(post),
    appId: settings.miniProgramId,
    path: `pages/post/detail/main?id=${post.id}`,
  })
  shareAction({ ways: [toIsland(post, islandId), toFriend] })
}
