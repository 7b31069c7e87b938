import { nextTick, type ObjectDirective } from 'vue'
import type { InputDraft } from '@/core/messages/database'

export interface DraftOptions extends Omit<InputDraft, 'value'> {
  /** The input can't be used now: the draft is kept without a text. */
  disabled?: boolean
  /** Hears what an input was filled with. */
  cb?: (draft: { value: string; extraStr?: string }) => void
}

/** What an editable element makes itself: lines, mentions and emoji pictures. */
const OWN_MARKUP = {
  ALLOWED_TAGS: ['br', 'div', 'img', 'p', 'span'],
  ALLOWED_ATTR: ['alt', 'class', 'contenteditable', 'draggable', 'src'],
  ALLOW_DATA_ATTR: true,
  // Emoji pictures lie beside the page, so their addresses need no scheme.
  ALLOWED_URI_REGEXP: /^(?:(?:https?|app):|[^:]*$)/i,
}

let parts: Promise<[typeof import('@/core/messages/database'), typeof import('@/core/sanitise')]> | undefined
/** Most windows show something else first, so these load with the first input that has a draft. */
const loadParts = () =>
  (parts ??= Promise.all([import('@/core/messages/database'), import('@/core/sanitise')]).catch((error) => {
    parts = undefined
    throw error
  }))

const isField = (element: Element): element is HTMLInputElement | HTMLTextAreaElement =>
  element instanceof HTMLInputElement || element instanceof HTMLTextAreaElement

async function putDraft({ draftId, type, uid, extraStr }: DraftOptions, value?: string): Promise<void> {
  const [{ putInputDraft }] = await loadParts()
  await putInputDraft({ draftId, type, uid, extraStr, ...(value === undefined ? {} : { value }) })
}

/** Stores what an input holds as its draft. */
export async function saveInputDraft(
  { target }: Pick<Event, 'target'>,
  options: DraftOptions,
): Promise<void> {
  const element = target as HTMLElement
  const value = isField(element) ? element.value : element.innerHTML
  await putDraft(options, options.disabled ? undefined : value)
}

/**
 * Fills an input with its draft and gives the draft's text. `isCurrent` says whether the input still stands for the
 * same draft when the draft has been read.
 */
export async function restoreInputDraft(
  element: HTMLElement,
  options: DraftOptions,
  isCurrent = () => true,
): Promise<string> {
  element.inert = true
  try {
    const [{ getInputDraft }, { sanitiseMarkup }] = await loadParts()
    const draft = await getInputDraft(options)
    const text = draft?.value ?? ''
    const value = isField(element) || !text ? text : sanitiseMarkup(text, OWN_MARKUP)
    if (!isCurrent()) return value
    if (isField(element)) element.value = value
    else element.innerHTML = value
    options.cb?.({ value, extraStr: draft?.extraStr })
    return value
  } finally {
    // Otherwise a newer call is still reading.
    if (isCurrent()) element.inert = false
  }
}

const bound = new WeakMap<Element, DraftOptions>()

const isSame = (one?: DraftOptions, other?: DraftOptions) =>
  one?.draftId === other?.draftId && one?.type === other?.type && one?.uid === other?.uid

function save(event: Event) {
  const options = bound.get(event.currentTarget as Element)
  if (options && !options.disabled) void saveInputDraft(event, options)
}

async function fill(element: HTMLElement, options: DraftOptions) {
  bound.set(element, options)
  if (options.disabled) return void putDraft(options)
  await nextTick()
  await restoreInputDraft(element, options, () => isSame(bound.get(element), options))
}

/** Keeps what the user types into an input until it is sent, also over a restart. */
export const vInputDraft: ObjectDirective<HTMLElement, DraftOptions> = {
  mounted(element, { value }) {
    element.addEventListener('input', save)
    element.addEventListener('blur', save)
    void fill(element, value)
  },
  updated(element, { value }) {
    const before = bound.get(element)
    const isKnown = isSame(before, value) && before?.disabled === value.disabled
    // Filling it again would take the focus from a user who types.
    if (isKnown) bound.set(element, value)
    else void fill(element, value)
  },
  beforeUnmount: (element) => void bound.delete(element),
}
