/** Everything that opens over a page. Each loads when it is first asked for, and closes at the next route. */
import { shallowReactive, type Component } from 'vue'
import { ApiError } from '@/core/requests/http'
import type { NoOthers, PropsOf } from '@/core/popups/popup'
import { login } from '../runtime/navigation'
import { mount } from './mount'
import type { ColumnOptions } from './pickers/ColumnPicker.vue'
import type { DateOptions } from './pickers/DatePicker.vue'
import type { DayTimeOptions } from './pickers/DayTimePicker.vue'
import type { SheetItem } from './popups/KiActionSheet.vue'
import { toIslandChannel, toMiniProgram, type ShareWay } from './share'

/** One input of a modal. */
export interface Prompt {
  title?: string
  /** Text when it is missing. */
  type?: 'text' | 'number' | 'checkbox'
  value?: string | number | boolean
  placeholder?: string
  max?: number
}

type Answer<T> = ({ confirm: true; cancel?: undefined } & T) | { cancel: true; confirm?: undefined }
/** Gets the answer. False to a confirmation keeps the popup open, so that the user can correct something. */
export type Success<T> = (answer: Answer<T>) => unknown

/** Shows a popup that emits `confirm` and `cancel`. */
function openAnswered<T>(
  load: () => Promise<{ default: Component }>,
  props: object,
  success: Success<T> | undefined,
  answerOf: (value: never) => T,
): void {
  const state = shallowReactive<Record<string, unknown>>({
    ...props,
    onConfirm: (value: never) => answer({ confirm: true, ...answerOf(value) }),
    onCancel: () => answer({ cancel: true }),
  })
  let isWorking = false
  const setWorking = (is: boolean) => {
    isWorking = is
    if ('busy' in state) state.busy = is
  }
  async function answer(given: Answer<T>) {
    if (isWorking) return
    setWorking(true)
    try {
      const result = await success?.(given)
      if (given.cancel || result !== false) close()
    } catch (error) {
      // The request client has told the user already.
      if (!(error instanceof ApiError)) throw error
    } finally {
      setWorking(false)
    }
  }
  const close = mount(load, state)
}

/** A dialog with a text, or with inputs whose values the answer carries. */
export function openKiModal({
  success,
  promptList = [],
  ...options
}: {
  title?: string
  /** Markup. */
  content?: string
  promptList?: Prompt[]
  cancelText?: string
  confirmText?: string
  confirmClass?: 'green' | 'red'
  cancelClass?: string
  showX?: boolean
  hideBtns?: boolean
  success?: Success<{ promptList: Prompt[] }>
}): void {
  const props = { confirmText: '确认', promptList, busy: false, ...options }
  openAnswered(
    () => import('./popups/KiModal.vue'),
    props,
    success,
    () => ({ promptList }),
  )
}

type KiProps<C> = Omit<PropsOf<C>, 'onConfirm' | 'onCancel'>
type Confirmed<C> =
  PropsOf<C> extends { onConfirm?: (...value: infer V) => unknown }
    ? V extends []
      ? undefined
      : V[0]
    : never

/** Shows any component as a popup; it emits `confirm` with a value, or `cancel`. */
export function openKiPopup<C extends Component, G extends KiProps<C>>(
  {
    props,
    success,
  }: { success?: Success<{ value: Confirmed<C> }> } & (object extends KiProps<C>
    ? { props?: G & NoOthers<G, KiProps<C>> }
    : { props: G & NoOthers<G, KiProps<C>> }),
  component: C,
): void {
  openAnswered(
    async () => ({ default: component }),
    props ?? {},
    success,
    (value: Confirmed<C>) => ({ value }),
  )
}

const picker =
  <T, Options extends object = object>(load: () => Promise<{ default: Component }>) =>
  ({ success, ...options }: Options & { success?: Success<{ value: T }> }): void =>
    openAnswered(load, options, success, (value: T) => ({ value }))

/** Asks for one of some values. */
export const openColumnPicker = <V extends string | number>(
  given: ColumnOptions<V> & { success?: Success<{ value: V }> },
): void => picker<V, ColumnOptions<V>>(() => import('./pickers/ColumnPicker.vue'))(given)
/**
 * Asks for a minute of the next days; the value is in milliseconds. For an end at least five minutes from now:
 * `openDayTimePicker({ title: '结束时间', dayLen: 7, lead: 5, refusal: '时间不能小于5分钟', success })`.
 */
export const openDayTimePicker = picker<number, DayTimeOptions>(() => import('./pickers/DayTimePicker.vue'))
/** Asks for a day of the next years; the value is its start. */
export const openDatePicker = picker<Date, DateOptions>(() => import('./pickers/DatePicker.vue'))
export const openHeightPicker = picker<{ value: number; label: string }>(
  () => import('./pickers/HeightPicker.vue'),
)
export const openBirthdayPicker = picker<Date>(() => import('./pickers/BirthdayPicker.vue'))
/** The value is the pair of the province's and the city's name. */
export const openCityPicker = picker<[province: string, city: string], { title?: string; city?: string }>(
  () => import('./pickers/CityPicker.vue'),
)

export interface SheetAnswer {
  /** The chosen item's place; -1 when the user wanted none. */
  tapIndex: number
}

let closeSheet = () => {}

/**
 * Offers some choices at the page's lower edge. A new sheet takes the place of the last one. Who leaves a sheet by that
 * or by another route has chosen -1; `success` hears only of what the user did in its own sheet.
 */
export function openKiActionSheet({
  success,
  ...options
}: {
  itemList: SheetItem[]
  select?: number
  type?: 'plain' | 'default' | 'radio'
  success?: (answer: SheetAnswer) => void
}): Promise<SheetAnswer> {
  closeSheet()
  return new Promise((resolve) => {
    const props = {
      type: 'default',
      ...options,
      onHandleSelect(tapIndex: number) {
        resolve({ tapIndex })
        closeSheet()
        success?.({ tapIndex })
      },
    }
    closeSheet = mount(
      () => import('./popups/KiActionSheet.vue'),
      props,
      () => resolve({ tapIndex: -1 }),
    )
  })
}

export const showActionSheet = (options: {
  itemList: SheetItem[]
  success?: (answer: SheetAnswer) => void
}): Promise<SheetAnswer> => openKiActionSheet({ ...options, type: 'plain' })

/** Offers actions, among them ways to share, and runs the chosen one. */
export async function offerActions(actions: Pick<ShareWay, 'title' | 'act'>[]): Promise<void> {
  const { tapIndex } = await showActionSheet({ itemList: actions })
  await actions[tapIndex]?.act(() => {})
}

/** The same sheet for callers that handle choices only: dismissing it rejects. */
export async function $actionSheet({ itemList = [] }: { itemList?: SheetItem[] } = {}): Promise<SheetAnswer> {
  const answer = await showActionSheet({ itemList })
  // oxlint-disable-next-line no-throw-literal
  if (answer.tapIndex < 0) throw undefined
  return answer
}

/** Asks a question in plain text; who leaves it by another route has cancelled. */
export function showModal({
  success,
  ...texts
}: {
  title?: string
  content?: string
  confirmText?: string
  cancelText?: string
  success?: Success<object>
}): Promise<Answer<object>> {
  return new Promise((resolve) => {
    const answer = (given: Answer<object>) => {
      resolve(given)
      close()
      success?.(given)
    }
    const props = {
      ...texts,
      onConfirm: () => answer({ confirm: true }),
      onCancel: () => answer({ cancel: true }),
    }
    const close = mount(
      () => import('./popups/ZuShowModel.vue'),
      props,
      () => resolve({ cancel: true }),
    )
  })
}

/** Explains the thanks value of the Animal Crossing community. */
export const thankAlert = () =>
  void showModal({
    content:
      '感谢值是《动物森友会》社区里的一份心意：通过集市排队完成拜访后，免费或低价开放岛屿的岛主，' +
      '和遵守秩序的访客，可以互相送出感谢值。把感谢传递下去，会有更多人愿意开放自己的岛屿，大家的拜访也会更顺利。',
  })

const ARMING = 50

/** Shows a notice with markup; a click anywhere closes it. */
export function showPopupNotice(texts: { title: string; content?: string }): void {
  const close = mount(() => import('./popups/PopupCommon.vue'), { ...texts, onClose: () => close() })
  setTimeout(() => document.body.addEventListener('click', close, { once: true }), ARMING)
}

interface SharedThing {
  islogin?: boolean
  title?: string
  imageUrl?: string
  /** The app link to what is shared. */
  jumpUrl?: string
  /** Where it lies in the mini-program. */
  path?: string
}

/**
 * Something for an island or a friend. The sheet goes first: it gives the keyboard back to the page, and would take it
 * from the window that the host shows then.
 */
function plainWays({ islogin, title = '', imageUrl = '', jumpUrl = '', path = '' }: SharedThing): ShareWay[] {
  const toIsland = toIslandChannel({ imageUrl, content: title, jumpUrl })
  const toFriend = toMiniProgram({ imageUrl, title, description: '', path })
  const closeFirst = ({ act, ...way }: ShareWay): ShareWay => ({
    ...way,
    act: (close) => {
      close()
      return act(close)
    },
  })
  return [islogin ? closeFirst(toIsland) : { ...toIsland, act: () => login() }, closeFirst(toFriend)]
}

/**
 * Offers to share something with an island or a friend, or in the given ways: `toIslandChannel(card)`,
 * `toMiniProgram(card)`, `toWechat(page)`, `toTimeline(page)`, `toClipboard(address)` and a page's own.
 */
export function shareAction(options: SharedThing | { ways: ShareWay[]; heading?: string }): void {
  const shown = 'ways' in options ? options : { ways: plainWays(options) }
  const close = mount(() => import('./popups/ShareBar.vue'), { ...shown, onClose: () => close() })
}

/** Asks for one text. False from `success`, or a refusal while it saves, keeps the dialog with what was typed. */
export function $prompt({
  success,
  fail,
  ...options
}: {
  value?: string
  maxLen?: number
  placeholder?: string
  require?: RegExp | ((text: string) => string | undefined)
  requireTip?: string
  success: (text: string) => unknown
  fail?: () => void
}): void {
  openAnswered(
    () => import('./popups/ZuPrompt.vue'),
    { busy: false, ...options },
    (answer) => (answer.confirm ? success(answer.text) : fail?.()),
    (text: string) => ({ text }),
  )
}
