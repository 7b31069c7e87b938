import { ref, watch } from 'vue'
import { untilAnswered } from '@/core/requests/outcome'
import { latest } from '@/core/requests'
import type { Id } from '@/core/types'
import { getChannelInfo, QUIET } from '../runtime/api'

/** The title of a channel; empty without one, and while it isn't known. */
export function useChannelTitle(channelId: () => Id | undefined) {
  const title = ref('')
  const request = latest()
  watch(
    channelId,
    async (channelId) => {
      title.value = ''
      if (!channelId) return request.cancel()
      const load = () => untilAnswered(() => getChannelInfo({ channelId }, QUIET))
      const reply = await request.run(load).catch(() => undefined)
      if (reply) title.value = reply.value.channel.title
    },
    { immediate: true },
  )
  return title
}
