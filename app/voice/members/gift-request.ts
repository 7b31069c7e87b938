import { shallowRef } from 'vue'
import { navigation } from '@/core/page/navigation'
import type { VoiceMember } from '@/core/types'

/** To whom the user wants to give gifts. The view of the voice channel takes this up once it is there. */
export const giftRequest = shallowRef<{ channelId: number; user: VoiceMember }>()

/** Opens the member's voice channel to give gifts there. */
export function requestGift(islandId: number, channelId: number, user: VoiceMember): void {
  const path = `/channel/${islandId}/${channelId}`
  giftRequest.value = { channelId, user }
  if (navigation.current.path !== path) void navigation.push(path)
}
