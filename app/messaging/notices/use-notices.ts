import { computed, reactive, watch } from 'vue'
import { navigation } from '@/core/navigation'
import { useCursorList } from '@/core/requests'
import { store } from '@/core/store'

interface Options<T> {
  /** Under which the address names the list. */
  name: 'notice' | 'group'
  load: (page: { size: number; context: string }) => Promise<{ list: T[]; hasMore: boolean; context: string }>
  onRefresh?: () => void
}

/** A list of notices, read anew each time that the user opens it. Unseen it stays as it is, and so do the unread marks. */
export function useNotices<T extends object>({ name, load, onRefresh }: Options<T>) {
  const pages = useCursorList(async (context) => {
    const reply = await load({ size: 20, context })
    return { ...reply, list: reply.list.map((item) => reactive(item) as T) }
  })
  const isShown = computed(() => navigation.current.params.channelId === name)

  async function refresh() {
    if (!isShown.value) return
    pages.list.value = []
    if (!store.state.user.user.uid) return
    onRefresh?.()
    await pages.reload()
    if (pages.state.value === 'idle') store.commit('CLEAR_NOTICE_STATUS')
  }
  watch([isShown, () => store.state.user.user.uid], refresh, { immediate: true })

  return { ...pages, refresh }
}
