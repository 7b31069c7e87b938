import { bus } from '@/core/bus'
import { useListener, useTimers } from '@/core/lifetime'
import { typedReports } from '@/core/report'
import { isTagA, tagAEventListener } from '@/core/utils/links'

const RESIZE_PAUSE = 300

function handleClickEvent(event: MouseEvent): void {
  const link = isTagA(event)
  if (!link) return
  typedReports.VIEW_WEBLINK({ source: 0, webLink: link.getAttribute('href') ?? link.dataset.href })
  tagAEventListener(event)
}

/** Middle, back and forward: the page must neither turn nor react when such a button is a push-to-talk key. */
const SIDE_BUTTONS = [1, 3, 4]

/** Hands what happens anywhere in the window to those whom it concerns. */
export function usePageEvents(): void {
  const { after } = useTimers()
  let isWaiting = false

  useListener('click', handleClickEvent)
  useListener('keyup', (event) => {
    if (event.key === 'Escape') bus.$emit('KEY_UP_ESC', event)
  })
  useListener(
    'mouseup',
    (event) => {
      if (!SIDE_BUTTONS.includes(event.button)) return
      event.preventDefault()
      event.stopPropagation()
    },
    { capture: true },
  )
  useListener('resize', () => {
    if (isWaiting) return
    isWaiting = true
    after(RESIZE_PAUSE, () => {
      isWaiting = false
      bus.$emit('PAGE_RESIZE')
    })
  })
}
