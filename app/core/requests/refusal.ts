import { isHeldByPopup } from '../page/focus'

/** A text field, something that holds one, or the component that does. */
export type FieldPlace = Element | { $el: Element } | null | undefined

const FIELD = ':is(input:not([type="radio"], [type="checkbox"]), textarea):not([tabindex="-1"])'

function fieldIn(place: FieldPlace): HTMLInputElement | HTMLTextAreaElement | null {
  const element = place && '$el' in place ? place.$el : place
  return element?.matches(FIELD)
    ? (element as HTMLInputElement)
    : (element?.querySelector<HTMLInputElement>(FIELD) ?? null)
}

/**
 * Takes the user to a text that was refused: it is selected, and its field stays marked until it is edited. Of several
 * fields the first one keeps the focus.
 */
export function markRefused(place: FieldPlace): void {
  const field = fieldIn(place)
  if (!field) return
  const box = field.closest('.text-field') ?? field
  const { activeElement: current } = document
  const isSecond = current !== field && current?.closest('.text-field.invalid')
  const mark = (isRefused: boolean) => {
    box.classList.toggle('invalid', isRefused)
    field.ariaInvalid = String(isRefused)
  }
  mark(true)
  box.addEventListener('input', () => mark(false), { once: true, capture: true })
  if (isSecond || isHeldByPopup(field)) return
  field.focus()
  field.select()
}
