import { computed } from 'vue'
import { navigation } from '@/core/page/navigation'

/** The island of private chats, as the address names it. */
const CHAT = 'chat'

const toId = (segment: unknown) => (/^\d+$/.test(String(segment)) ? Number(segment) : 0)

/** What the address says about the open island and channel. Words in the place of a number give 0. */
export function useRouteIds() {
  const params = computed(() => navigation.current.params)
  return {
    islandId: computed(() => toId(params.value.islandId)),
    channelId: computed(() => toId(params.value.channelId)),
    isChat: computed(() => params.value.islandId === CHAT),
  }
}
