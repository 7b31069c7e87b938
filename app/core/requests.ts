import { onScopeDispose, ref, shallowRef, type Ref, type ShallowRef } from 'vue'

/**
 * Lets only the newest of several overlapping requests count: `run` gives the reply, or `undefined` when a newer
 * call or `cancel` has overtaken it. A failure that was overtaken is dropped in the same way.
 */
export function latest() {
  let newest = 0
  return {
    async run<T>(request: () => Promise<T>): Promise<{ value: T } | undefined> {
      const own = ++newest
      try {
        const value = await request()
        return own === newest ? { value } : undefined
      } catch (error) {
        if (own === newest) throw error
        return undefined
      }
    },
    cancel() {
      newest++
    },
  }
}

export type LoadState = 'idle' | 'loading' | 'failed'

interface Paged<T> {
  list: ShallowRef<T[]>
  state: Ref<LoadState>
  hasMore: Ref<boolean>
  /** Starts again at the first page. */
  reload: () => Promise<void>
  /** Appends the next page; does nothing while a page is under way or none is left. */
  more: () => Promise<void>
}

function paged<T, Place>(
  first: Place,
  load: (place: Place) => Promise<{ list: T[]; hasMore: boolean; next: Place }>,
): Paged<T> {
  const list: ShallowRef<T[]> = shallowRef([])
  const state = ref<LoadState>('idle')
  const hasMore = ref(true)
  const request = latest()
  let place = first

  async function fetch(restart: boolean) {
    state.value = 'loading'
    try {
      const reply = await request.run(() => load(restart ? first : place))
      if (!reply) return
      list.value = restart ? reply.value.list : [...list.value, ...reply.value.list]
      hasMore.value = reply.value.hasMore
      place = reply.value.next
      state.value = 'idle'
    } catch {
      state.value = 'failed'
    }
  }
  onScopeDispose(request.cancel)
  return {
    list,
    state,
    hasMore,
    reload: () => fetch(true),
    more: async () => {
      if (state.value !== 'loading' && hasMore.value) await fetch(false)
    },
  }
}

/** A list that the service gives by cursor: `{context, size}` in, `{list, hasMore, context}` out. */
export const useCursorList = <T>(
  load: (context: string) => Promise<{ list?: T[]; hasMore?: boolean | number; context?: string }>,
) =>
  paged<T, string>('', async (context) => {
    const reply = await load(context)
    return { list: reply.list ?? [], hasMore: Boolean(reply.hasMore), next: reply.context ?? '' }
  })

/** A list that the service gives by page number, counted from 1. */
export const useNumberedList = <T>(load: (page: number) => Promise<{ list: T[]; hasMore: boolean }>) =>
  paged<T, number>(1, async (page) => ({ ...(await load(page)), next: page + 1 }))
