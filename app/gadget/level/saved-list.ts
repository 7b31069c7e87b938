import { ref, type Ref } from 'vue'
import { ApiError } from '@/core/http'
import { toast } from '../runtime/feedback'
import { useViewLoad } from '../runtime/view'

/**
 * A list that is saved whole after each change of an entry. One save is under way at a time, and the next one sends
 * what the list has become. A refused change goes back by itself; the others stay.
 */
export function useSavedList<T extends object>(
  load: (islandId: string) => Promise<{ list: T[] }>,
  send: (islandId: string, json: string) => Promise<unknown>,
) {
  const list = ref([]) as Ref<T[]>
  let last: Promise<unknown> = Promise.resolve()
  const { query, data, state, reload, drop } = useViewLoad(
    async ({ islandId = '' }) => {
      await last
      return (await load(islandId)).list
    },
    (loaded) => (list.value = loaded),
  )

  function change<K extends keyof T>(place: number, name: K, value: T[K]): void {
    const { islandId = '' } = query.value
    // It isn't in a reply that is under way, and the next save would take it back.
    drop()
    const changed = list.value
    const before = changed[place]![name]
    changed[place]![name] = value
    last = last.then(async () => {
      try {
        await send(islandId, JSON.stringify(changed))
      } catch (error) {
        if (!(error instanceof ApiError)) throw error
        if (changed[place]![name] === value) changed[place]![name] = before
        toast('更新失败')
      }
    })
  }
  return { list, data, state, reload, change }
}
