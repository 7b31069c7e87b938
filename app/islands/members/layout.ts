import type { IslandMember } from '@/core/types'
import { NEW_BOT_LEVEL, type Row } from './member-rows'

const ROW_HEIGHT = 48
const HEADING_HEIGHT = 36
/** How far outside the view rows are drawn: a fast wheel doesn't outrun it. */
const MARGIN = 480

export interface Line extends Row {
  /** The title of the group that the row begins. */
  displayGroup?: string
  /** Distance from the list's top, in pixels. */
  top: number
}

/** Gives every row its place, and the first row of each group its heading. */
export function arrange(rows: Row[], titleOf: (row: Row) => string | undefined) {
  let height = 0
  const lines = rows.map((row, index): Line => {
    const isFirst = row.level !== rows[index - 1]?.level || row.level === NEW_BOT_LEVEL
    const displayGroup = isFirst ? titleOf(row) : undefined
    const top = height
    height += ROW_HEIGHT + (displayGroup ? HEADING_HEIGHT : 0)
    return { ...row, displayGroup, top }
  })
  return { lines, height }
}

/** The rows near the view. Only they are drawn, so that thousands scroll like a few. */
export const nearView = (lines: Line[], top: number, height: number) =>
  lines.filter((line) => line.top > top - MARGIN && line.top < top + height + MARGIN)

interface Group extends Pick<Line, 'displayGroup' | 'level'> {
  key: number | string
  members: IslandMember[]
}

/** The drawn rows by the heading that they stand below; the first heading may itself be out of view. */
export function groupsOf(lines: Line[]): Group[] {
  const groups: Group[] = []
  for (const { displayGroup, level, member } of lines) {
    const key = level === NEW_BOT_LEVEL ? `bot ${member.uid}` : level
    if (displayGroup || !groups.length) groups.push({ key, displayGroup, level, members: [] })
    groups.at(-1)!.members.push(member)
  }
  return groups
}

/**
 * How far a change has moved what the user looks at. Of two rows in view one may itself have gone elsewhere: the other,
 * which moved less, tells.
 */
export function shiftOf(before: Line[], after: Line[], top: number): number {
  const first = before.findIndex((line) => line.top >= top)
  const shifts = before.slice(first, first + 2).map(({ member, top: old }) => {
    const line = after.find((one) => one.member.uid === member.uid)
    return line ? line.top - old : Infinity
  })
  const least = shifts.sort((a, b) => Math.abs(a) - Math.abs(b))[0] ?? 0
  return Number.isFinite(least) ? least : 0
}
