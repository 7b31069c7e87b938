import type { ChannelGroup } from '@/core/types'
import { keyOf } from '../groups'
import { isFree, placeAfter, type EntryPlace, type GroupPlace } from './ordering'
import type { Point } from './pointer-drag'

/** Where a drop would land, on the page: a line between rows, or the row that takes it in. */
export interface Mark {
  left: number
  width: number
  top: number
  height: number
}
interface Found<Place> {
  place: Place
  mark: Mark
}

const lineAt = ({ left, width }: DOMRect, top: number): Mark => ({ left, width, top, height: 0 })

/** The part of a mark that shows in the list. */
export function clip({ left, width, top, height }: Mark, scroller: HTMLElement): Mark {
  const view = scroller.getBoundingClientRect()
  const within = (y: number) => Math.max(view.top, Math.min(view.bottom, y))
  return { left, width, top: within(top), height: within(top + height) - within(top) }
}

const isBelowMiddle = (y: number, { top, bottom }: { top: number; bottom: number }) => y > (top + bottom) / 2

/** The pointer while it is over the list's column, held inside the part of it that shows. */
function within(scroller: HTMLElement, { x, y }: Point): Point | undefined {
  const { left, right, top, bottom } = scroller.getBoundingClientRect()
  return x >= left && x <= right ? { x, y: Math.max(top + 1, Math.min(bottom - 1, y)) } : undefined
}

/** The group at the pointer; the space around the groups belongs to the first and the last. */
function sectionAt(scroller: HTMLElement, { y }: Point): HTMLElement | undefined {
  const sections = [...scroller.querySelectorAll<HTMLElement>('[data-group]')]
  return sections.findLast((section) => section.getBoundingClientRect().top <= y) ?? sections[0]
}

const rowAt = ({ x, y }: Point) => document.elementFromPoint(x, y)?.closest<HTMLElement>('[data-key]')

export function findGroupPlace(
  scroller: HTMLElement,
  pointer: Point,
  groups: ChannelGroup[],
): Found<GroupPlace> | undefined {
  const point = within(scroller, pointer)
  const section = point && sectionAt(scroller, point)
  if (!section) return undefined
  const view = scroller.getBoundingClientRect()
  const box = section.getBoundingClientRect()
  // Of a long group only a part shows.
  const shown = { top: Math.max(box.top, view.top), bottom: Math.min(box.bottom, view.bottom) }
  const isAfter = isBelowMiddle(point.y, shown)
  const index = groups.findIndex(({ id }) => id === Number(section.dataset.group))
  const place = { before: groups[index + Number(isAfter)]?.id }
  return isFree(groups, place) ? { place, mark: lineAt(box, isAfter ? shown.bottom : shown.top) } : undefined
}

export function findEntryPlace(
  scroller: HTMLElement,
  pointer: Point,
  groups: ChannelGroup[],
): Found<EntryPlace> | undefined {
  const point = within(scroller, pointer)
  const section = point && sectionAt(scroller, point)
  const group = groups.find(({ id }) => id === Number(section?.dataset.group))
  if (!section || !group) return undefined
  const end = { groupId: group.id }

  const row = rowAt(point)
  if (row && section.contains(row)) {
    const box = row.getBoundingClientRect()
    const key = row.dataset.key!
    return isBelowMiddle(point.y, box)
      ? { place: placeAfter(group, key), mark: lineAt(box, box.bottom) }
      : { place: { ...end, before: key }, mark: lineAt(box, box.top) }
  }
  const header = section.querySelector('.header')?.getBoundingClientRect()
  if (header && group.fold) return { place: end, mark: header }
  const first = group.channelList[0]
  if (header && first && point.y < header.bottom) {
    return { place: { ...end, before: keyOf(first) }, mark: lineAt(header, header.bottom) }
  }
  const list = (section.querySelector('.entries') ?? section).getBoundingClientRect()
  return { place: end, mark: lineAt(list, list.bottom) }
}

/** The channel or gadget at the pointer, by its key. */
export function findRow(scroller: HTMLElement, pointer: Point): Found<string> | undefined {
  const point = within(scroller, pointer)
  const row = point && rowAt(point)
  return row ? { place: row.dataset.key!, mark: row.getBoundingClientRect() } : undefined
}
