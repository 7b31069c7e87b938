import type { CursorPage } from '../runtime/api'
import { openKiPopup } from '../kit'
import ZuVotePopupOrder from './ZuVotePopupOrder.vue'

export interface JoinerList<Entry> {
  /** A function where it changes with what is loaded. */
  title: string | (() => string)
  /** The first page has no cursor. */
  load: (context?: string) => Promise<CursorPage<Entry>>
  rowOf: (entry: Entry) => JoinerRow
}

export interface JoinerRow {
  title: string
  /** Missing where a row is not about a person. */
  avatarUrl?: string
  /** Marks a suspected fake account. */
  isRisk?: boolean
  /** Small text below the title. */
  note?: string
  /** What stands at the row's end. */
  value?: string
}

/** Lists who has taken part in something, or what somebody got for it; it closes at the next route. */
export function openJoinerList<Entry>({ title, load, rowOf }: JoinerList<Entry>): void {
  const loadRows = async (context?: string): Promise<CursorPage<JoinerRow>> => {
    const { list, ...page } = await load(context)
    return { ...page, list: list.map(rowOf) }
  }
  openKiPopup({ props: { title, load: loadRows } }, ZuVotePopupOrder)
}
