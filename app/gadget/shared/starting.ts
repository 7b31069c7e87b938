import { ref, type Ref } from 'vue'
import { useRouter } from 'vue-router'
import { forwardToIsland } from '../runtime/api'
import { bus } from '../runtime/bus'
import { complain, type Complaint } from '../runtime/feedback'
import { routerBack } from '../runtime/navigation'
import { useSave } from '../runtime/save'
import { useViewQuery } from '../runtime/view'

/**
 * For forms that start something in an island, such as a vote: sends it once, and then shows it, or posts it into the
 * channel that the address names.
 */
export function useStarting<T extends { islandId: number }>({
  complaint,
  store,
  idOf,
  cardOf,
}: {
  /** What is wrong with the form. */
  complaint: () => Complaint | undefined
  /** Gives nothing when the user has been told why it can't be. */
  store: (islandId: string) => Promise<T | undefined>
  idOf: (stored: T) => number | string
  /** How it looks in a channel. */
  cardOf: (stored: T) => Omit<Parameters<typeof forwardToIsland>[0], 'targetIslandChannelId'>
}) {
  const router = useRouter()
  const query = useViewQuery()
  const { isBusy, save } = useSave()
  /** It exists, but could not be posted into its channel yet. */
  const created = ref() as Ref<T | undefined>

  async function send() {
    const { islandId = '', forward, channelId } = query.value
    const asked = router.currentRoute.value
    const isHere = () => router.currentRoute.value === asked
    const stored = created.value ?? (await store(islandId))
    if (!stored) return
    // The user may have left, and come back to a new form.
    if (isHere()) created.value = stored
    if (forward && channelId) {
      await forwardToIsland({ targetIslandChannelId: channelId, ...cardOf(stored) })
      if (isHere()) routerBack()
    } else {
      bus.$emit('REFRESH_LIST')
      if (isHere())
        void router.replace({ name: 'Detail', query: { islandId: stored.islandId, id: idOf(stored) } })
    }
  }

  function publish() {
    const wrong = created.value ? undefined : complaint()
    if (wrong) complain(wrong)
    else void save(send, '提交中')
  }
  return { created, isBusy, publish }
}
