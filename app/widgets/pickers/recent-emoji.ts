import { shallowRef } from 'vue'
import { jsonStorage } from '@/core/storage'

const KEY = 'EMOJI_USED'
const MAX_COUNT = 10

/** The emoji that the user picked last, the newest first. */
export const recentEmoji = shallowRef(jsonStorage.get<string[]>(KEY) ?? [])

export function rememberEmoji(emoji: string): void {
  recentEmoji.value = [emoji, ...recentEmoji.value.filter((known) => known !== emoji)].slice(0, MAX_COUNT)
  jsonStorage.set(KEY, recentEmoji.value)
}
