import type { ObjectDirective } from 'vue'
import { openers, type UserInfoOptions } from '@/core/popups/openers'

const bound = new WeakMap<Element, UserInfoOptions>()

function open(event: MouseEvent) {
  event.preventDefault()
  event.stopPropagation()
  const anchor = event.currentTarget as HTMLElement
  void openers.showUserInfo({ event, options: bound.get(anchor) ?? {}, anchor })
}

/** Opens the small user card beside the clicked element. */
export const vUserinfo: ObjectDirective<HTMLElement, UserInfoOptions> = {
  mounted(element, { value }) {
    bound.set(element, value)
    element.addEventListener('click', open)
  },
  updated: (element, { value }) => void bound.set(element, value),
}
