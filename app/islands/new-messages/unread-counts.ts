import { watch } from 'vue'
import { getIslandChannels } from '@/core/api'
import { unread, type UnreadQuestion } from '@/core/messages/unread'
import { useTimers } from '@/core/page/lifetime'
import { store } from '@/core/store'
import type { Column } from '../channel-list/column'

/** An item that comes so soon after an answer may be in its counts. */
const LAG_MS = 500
/** In a lively island each answer may be outdated, so the questions become rare. */
const FIRST_PAUSE_MS = 1000
const LONGEST_PAUSE_MS = 30_000
/** A user who was away for so long may have read messages on a phone, which the service doesn't tell. */
const LONG_AWAY_MS = 60_000

/** Gives a function that asks for the unread counts until an answer is sure; it can start from one that has come. */
export function useUnreadCounts({ shownIslandId }: Column) {
  const { after } = useTimers()
  const wait = (ms: number) => new Promise<void>((done) => void after(ms, done))
  let newest: object

  async function ask(islandId: number): Promise<UnreadQuestion | undefined> {
    const question = unread.ask()
    const reply = await getIslandChannels({ islandId }, { allowToastCode: [] }).catch(() => undefined)
    if (!reply) return undefined
    question.take(reply.list)
    return question
  }

  /** A newer call takes over. */
  async function settle(answered?: UnreadQuestion): Promise<void> {
    const own = (newest = {})
    for (let pause = FIRST_PAUSE_MS; ; pause = Math.min(4 * pause, LONGEST_PAUSE_MS)) {
      await wait(LAG_MS)
      if (own !== newest || (answered && !answered.isOutdated())) return
      await wait(pause)
      if (own !== newest || !shownIslandId.value) return
      answered = await ask(shownIslandId.value)
    }
  }
  watch(unread.doubts, () => void settle())

  let awaySince = performance.now()
  watch(
    () => store.state.common.isFocus,
    (isFocus) => {
      if (!isFocus) awaySince = performance.now()
      else if (performance.now() - awaySince >= LONG_AWAY_MS) unread.doubt()
    },
  )

  return settle
}
