import { computed, shallowRef } from 'vue'
import { ApiError } from '@/core/requests/http'
import { isUnanswered } from '@/core/requests/outcome'
import { toast } from '../runtime/feedback'
import { useViewLoad } from '../runtime/view'

/** A change that the service hasn't answered yet. */
interface Change<T> {
  islandId: string
  place: number
  fields: Partial<T>
}

const withChanges = <T extends object>(list: T[], changes: Change<T>[]): T[] =>
  list.map((entry, place) =>
    Object.assign({ ...entry }, ...changes.filter((one) => one.place === place).map(({ fields }) => fields)),
  )

/**
 * A list that is saved whole after each change of an entry. One save is under way at a time; it reads the list again
 * and changes its entry alone, so that nothing comes back that others have changed meanwhile. A refused change goes.
 */
export function useSavedList<T extends object>(
  load: (islandId: string) => Promise<{ list: T[] }>,
  send: (islandId: string, json: string) => Promise<unknown>,
) {
  /** What the service has last told or taken. */
  const stored = shallowRef<T[]>([])
  const waiting = shallowRef<Change<T>[]>([])
  let last: Promise<unknown> = Promise.resolve()
  const { query, data, state, reload, drop } = useViewLoad(
    async ({ islandId = '' }) => {
      await last
      return (await load(islandId)).list
    },
    (loaded) => (stored.value = loaded),
  )
  const isHere = ({ islandId }: Change<T>) => islandId === (query.value.islandId ?? '')

  async function save(change: Change<T>): Promise<boolean> {
    const { islandId } = change
    const take = (list: T[]) => isHere(change) && (stored.value = list)
    try {
      const { list } = await load(islandId)
      take(list)
      const changed = withChanges(list, [change])
      await send(islandId, JSON.stringify(changed))
      take(changed)
      return true
    } catch (error) {
      if (!(error instanceof ApiError)) throw error
      toast('更新失败')
      if (isUnanswered(error)) void reload()
      return false
    } finally {
      waiting.value = waiting.value.filter((one) => one !== change)
    }
  }
  /** Gives whether the service has accepted. */
  function change<K extends keyof T>(place: number, name: K, value: T[K]): Promise<boolean> {
    // It isn't in a reply that is under way.
    drop()
    const own = {
      islandId: query.value.islandId ?? '',
      place,
      fields: { [name]: value } as unknown as Partial<T>,
    }
    waiting.value = [...waiting.value, own]
    const isAccepted = last.then(() => save(own))
    last = isAccepted
    return isAccepted
  }
  return {
    list: computed(() => withChanges(stored.value, waiting.value.filter(isHere))),
    data,
    state,
    reload,
    change,
  }
}
