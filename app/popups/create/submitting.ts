import { updateSortConfig } from '@/core/channel-order'
import { useIsGone } from '@/core/page/lifetime'
import { useRequest } from '@/core/requests'
import { hideLoading, showLoading } from '@/core/utils/feedback'

/**
 * Posts what a dialog makes, once at a time and with the loading mark, and gives the reply when it is made. What is made
 * in an island stands in its order, which is stored by whoever opened the dialog, or here when that has closed with the
 * island.
 */
export function useMaking(islandId?: number) {
  const isGone = useIsGone()
  const { isBusy, run } = useRequest()
  async function make<Reply>(request: () => Promise<Reply>): Promise<Reply | undefined> {
    if (isBusy.value) return undefined
    let reply: Reply | undefined
    showLoading('提交中')
    await run(async () => (reply = await request())).finally(hideLoading)
    if (reply && islandId && isGone()) updateSortConfig(islandId).catch(() => {})
    return reply
  }
  return { isBusy, make }
}
