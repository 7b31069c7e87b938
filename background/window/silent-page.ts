import { handle } from '../messages'
import { readInitData, writeInitData } from '../settings/storage'

/** What somebody has written can stop a page for good, and it would open there again at each start. */
export const hasSilentPage = (): boolean => readInitData().hasSilentPage === true

const note = (isSilent: boolean) => {
  if (hasSilentPage() !== isSilent) writeInitData('hasSilentPage', isSilent)
}

/** Notes that a page has begun. The note outlives the process, however that ends. */
export const notePage = (): void => note(true)

/** Clears the note as soon as the page has proved itself, or ends of its own accord. */
export function hearPage(): void {
  for (const channel of ['EVENT_PAGE_ANSWERS', 'EVENT_QUIT_APP', 'EVENT_RESTART_APP'] as const) {
    handle(channel, () => note(false))
  }
}
