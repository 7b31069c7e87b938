import { ref, watch } from 'vue'
import { onShown, useViewLoad } from '../../runtime/view'
import { fetchNextAuditCard } from '../api'
import { GET_BASIC_INFO } from '../store'

/**
 * The card whose turn it is, loaded anew at each showing. An earlier one never stands in for it meanwhile: it may have
 * been judged.
 */
export function useNextCard() {
  const { query, data, state, reload } = useViewLoad(async ({ islandId = '' }) => {
    const [config, { card, waitListCardAmount }] = await Promise.all([
      GET_BASIC_INFO({ islandId }),
      fetchNextAuditCard({ islandId }),
    ])
    return { config: config ?? { open: 0 }, card: card ?? undefined, count: waitListCardAmount }
  })
  const forget = () => void (data.value = undefined)
  onShown(forget)

  /** How many wait, as far as it is known. */
  const count = ref(0)
  watch(data, (loaded) => (count.value = loaded?.count ?? count.value))
  return {
    query,
    count,
    data,
    state,
    forget,
    reload() {
      forget()
      return reload()
    },
  }
}
