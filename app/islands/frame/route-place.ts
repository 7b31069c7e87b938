import { computed } from 'vue'
import { useRoute } from 'vue-router'

/** The island of private chats, as the address names it. */
export const CHAT = 'chat'

const toId = (segment: unknown) => (/^\d+$/.test(String(segment)) ? Number(segment) : 0)

/** What the address says about the open island and channel. Words in the place of a number give 0. */
export function useRoutePlace() {
  const route = useRoute()
  return {
    islandId: computed(() => toId(route.params.islandId)),
    channelId: computed(() => toId(route.params.channelId)),
    isChat: computed(() => route.params.islandId === CHAT),
  }
}
