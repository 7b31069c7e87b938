import { onScopeDispose, ref, shallowRef } from 'vue'
import { getIslandInfoByGNo, getIslandRecommend } from '@/core/api'
import { navigation } from '@/core/page/navigation'
import { openers } from '@/core/popups/openers'
import { explainFailure, latest } from '@/core/requests'
import type { Island } from '@/core/types'
import { toast } from '@/core/utils/feedback'
import { canVisitIsland, getIslandDefaultVisitChannelId } from '@/core/utils/islands'

/** The islands that the service recommends; none when it doesn't answer. */
export function useRecommended() {
  const islandList = shallowRef<Island[]>([])
  const load = async () => {
    try {
      islandList.value = (await getIslandRecommend()).list ?? []
    } catch {
      // The client has said why, and the page does without.
    }
  }
  return { islandList, load }
}

/** Looks an island up by the number that the visitor typed, which stays for another try. */
export function useGroupSearch() {
  const query = ref('')
  const request = latest()
  onScopeDispose(request.cancel)

  async function search(): Promise<void> {
    const isNumeric = query.value.trim() !== '' && !Number.isNaN(Number(query.value))
    if (!isNumeric) return toast('请输入正确的群号')
    try {
      const reply = await request.run(() => getIslandInfoByGNo({ gNo: query.value }))
      if (!reply) return
      const { island, isMember } = reply.value
      if (!canVisitIsland(island)) return
      if (isMember) {
        await navigation.push(`/channel/${island.id}/${getIslandDefaultVisitChannelId(island)}`)
      } else {
        void openers.showIslandCard({ island })
      }
    } catch (error) {
      explainFailure(error)
    }
  }
  return { query, search }
}
