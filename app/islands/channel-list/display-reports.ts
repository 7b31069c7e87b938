import { nextTick, onScopeDispose, watch, type Ref } from 'vue'
import { useTimers } from '@/core/page/lifetime'
import { report, reportPixel } from '@/core/report'
import type { Column } from './column'
import { LIST_CHANNEL_TYPE } from './groups'

const EVENT = 'channel_list_display'
const REST_TIME = 500

const isGadgetRow = (row: HTMLElement) => Number(row.dataset.type) === LIST_CHANNEL_TYPE.GADGET
/** The form in which the collector takes several ids in one field. */
const quoted = (ids: Set<string>) => (ids.size > 0 ? [...ids].map((id) => `'${id}'`).join() : undefined)

/** Tells the service which channels and gadgets of an island were on screen. */
export function useDisplayReports({ route }: Column, scroller: Readonly<Ref<HTMLElement | null>>) {
  const { after } = useTimers()
  /** What was seen wholly since the island was opened. */
  const channelIntoViewInfo = { channelList: new Set<string>(), gadgetList: new Set<string>() }
  let channelIntersectionObserver: IntersectionObserver | undefined
  /** The route has changed to an island whose rows aren't watched yet. */
  let isOpening = true
  let hasChanged = false
  let cancelReport = () => {}

  const rows = () => [...(scroller.value?.querySelectorAll<HTMLElement>('[data-key]') ?? [])]

  function see(entries: IntersectionObserverEntry[], observer: IntersectionObserver) {
    for (const { target, isIntersecting } of entries) {
      if (!isIntersecting) continue
      const row = target as HTMLElement
      const { channelList, gadgetList } = channelIntoViewInfo
      ;(isGadgetRow(row) ? gadgetList : channelList).add(row.dataset.id!)
      observer.unobserve(row)
    }
  }

  function reportRowsInView() {
    const view = scroller.value?.getBoundingClientRect()
    if (!view || !route.islandId) return
    const inView = rows().filter((row) => {
      const { top, bottom } = row.getBoundingClientRect()
      return top > view.top && bottom < view.bottom
    })
    const ids = (areGadgets: boolean) =>
      inView
        .filter((row) => isGadgetRow(row) === areGadgets)
        .map((row) => row.dataset.key!.replace('gadget-', ''))
    reportPixel(EVENT, {
      groupId: route.islandId,
      channelId: ids(false).join(),
      gadgetId: ids(true).join(),
    })
  }

  watch(
    () => route.islandId,
    (_, groupId) => {
      const { channelList, gadgetList } = channelIntoViewInfo
      if (groupId) report(EVENT, { groupId, channelId: quoted(channelList), gadgetId: quoted(gadgetList) })
      channelList.clear()
      gadgetList.clear()
      channelIntersectionObserver?.disconnect()
      channelIntersectionObserver = undefined
      isOpening = hasChanged = true
    },
  )
  onScopeDispose(() => channelIntersectionObserver?.disconnect())

  return {
    /** Watches a row that wasn't there at the start: those far from the view are drawn later. */
    followRow: (row: HTMLElement) => channelIntersectionObserver?.observe(row),
    async watchRows() {
      if (!isOpening) return
      isOpening = false
      await nextTick()
      if (isOpening || !scroller.value) return
      channelIntersectionObserver = new IntersectionObserver(see, { root: scroller.value, threshold: 1 })
      for (const row of rows()) channelIntersectionObserver.observe(row)
      if (hasChanged) reportRowsInView()
    },
    reportAfterScroll() {
      cancelReport()
      cancelReport = after(REST_TIME, reportRowsInView)
    },
  }
}
