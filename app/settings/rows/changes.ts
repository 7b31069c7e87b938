import { reactive } from 'vue'
import { useRequest } from '@/core/requests'

/** Changes of single entries that show at once, and go back when the service refuses them. */
export function useChanges() {
  /** Ids of the entries whose change is under way; each waits with its next one. */
  const changing = reactive(new Set<number>())

  /** `show` sets the entry to its new state, or with false back to the old one. */
  async function change(id: number, show: (isNew: boolean) => void, save: () => Promise<unknown>) {
    if (changing.has(id)) return
    changing.add(id)
    show(true)
    try {
      if (!(await useRequest().run(save))) show(false)
    } finally {
      changing.delete(id)
    }
  }
  return { changing, change }
}
