/** Everything that opens over a page. Each loads when it is first asked for, and closes at the next route. */
import { shallowReactive, type Component } from 'vue'
import { ApiError } from '@/core/http'
import { mount } from './mount'
import type { SheetItem } from './popups/KiActionSheet.vue'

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

/** Shows any component as a popup; it emits `confirm` with a value, or `cancel`. */
export function openKiPopup<T = unknown>(
  { props = {}, success }: { props?: object; success?: Success<{ value: T }> },
  component: Component,
): void {
  openAnswered(
    async () => ({ default: component }),
    props,
    success,
    (value: T) => ({ value }),
  )
}

const picker =
  <T, Options extends object = object>(load: () => Promise<{ default: Component }>) =>
  ({ success, ...options }: Options & { success?: Success<{ value: T }> }): void =>
    openAnswered(load, options, success, (value: T) => ({ value }))

/** Asks for a minute of the next days; the value is in milliseconds. */
export const openDayTimePicker = picker<
  number,
  { dayLen?: number; unlimitNow?: boolean; defaultValue?: number | string | Date }
>(() => import('./pickers/DayTimePicker.vue'))
export const openHeightPicker = picker<{ value: number; label: string }>(
  () => import('./pickers/HeightPicker.vue'),
)
export const openBirthdayPicker = picker<Date>(() => import('./pickers/BirthdayPicker.vue'))
/** The value is the pair of the province's and the city's name. */
export const openCityPicker = picker<[province: string, city: string]>(
  () => import('./pickers/CityPicker.vue'),
)

export interface SheetAnswer {
  /** The chosen item's place; -1 when the user wanted none. */
  tapIndex: number
}

let closeSheet = () => {}

/** Offers some choices at the page's lower edge. A new sheet takes the place of the last one, which gets no answer. */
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
    closeSheet = mount(() => import('./popups/KiActionSheet.vue'), {
      type: 'default',
      ...options,
      onHandleSelect(tapIndex: number) {
        closeSheet()
        success?.({ tapIndex })
        resolve({ tapIndex })
      },
    })
  })
}

export const showActionSheet = (options: {
  itemList: SheetItem[]
  success?: (answer: SheetAnswer) => void
}): Promise<SheetAnswer> => openKiActionSheet({ ...options, type: 'plain' })

/** The same sheet for callers that handle choices only: dismissing it rejects. */
export async function $actionSheet({ itemList = [] }: { itemList?: SheetItem[] } = {}): Promise<SheetAnswer> {
  const answer = await showActionSheet({ itemList })
  // oxlint-disable-next-line no-throw-literal
  if (answer.tapIndex < 0) throw undefined
  return answer
}

/** Asks a question in plain text. */
export function showModal({
  success,
  ...texts
}: {
  title?: string
  content?: string
  success?: Success<object>
}): Promise<Answer<object>> {
  return new Promise((resolve) => {
    const answer = (given: Answer<object>) => {
      close()
      success?.(given)
      resolve(given)
    }
    const close = mount(() => import('./popups/ZuShowModel.vue'), {
      ...texts,
      onConfirm: () => answer({ confirm: true }),
      onCancel: () => answer({ cancel: true }),
    })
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

/** Offers to share something with an island or a friend. */
export function shareAction(options: {
  islogin?: boolean
  title?: string
  imageUrl?: string
  jumpUrl?: string
  path?: string
}): void {
  const close = mount(() => import('./popups/ShareBar.vue'), { ...options, onClose: () => close() })
}

/** Asks for one text. */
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
  success: (text: string) => void
  fail?: () => void
}): void {
  const close = mount(() => import('./popups/ZuPrompt.vue'), {
    ...options,
    onConfirm(text: string) {
      success(text)
      close()
    },
    onCancel() {
      fail?.()
      close()
    },
  })
}
