import { ref } from 'vue'
import { useListener } from '@/core/page/lifetime'

/** Whether the emoji box of a view is open; any later click closes it. */
export function useEmojiBox() {
  const showEmojiBox = ref(false)
  let openedAt = 0
  useListener('click', ({ timeStamp }) => {
    if (timeStamp > openedAt) showEmojiBox.value = false
  })
  return {
    showEmojiBox,
    handleOpenEmojiBox() {
      showEmojiBox.value = !showEmojiBox.value
      openedAt = performance.now()
    },
  }
}
