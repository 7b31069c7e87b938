import { markRefused } from '@/core/requests/refusal'
import { hashChangeEvent } from './router'
import './feedback.css'

const TOAST_TIME = 3000
const ACTION_TIME = 10_000

/** Puts something over everything else, dialogs included. */
function raise(element: HTMLElement) {
  element.popover = 'manual'
  element.hidePopover?.()
  element.showPopover?.()
}

function block(className: string, text = ''): HTMLElement {
  const element = document.createElement('div')
  element.className = className
  element.textContent = text
  return element
}

const toasts = () =>
  document.querySelector<HTMLElement>('.message-toasts') ?? document.body.appendChild(block('message-toasts'))

/** Shows a short message for 3 s, or for 10 s with a button in it; several may stand at once. */
export function toast(
  message: string | { message: string },
  action?: { title: string; run: () => void },
): void {
  const element = block('message-toast', typeof message === 'string' ? message : message.message)
  element.setAttribute('role', 'status')
  const place = toasts()
  place.append(element)
  raise(place)
  if (action) {
    const button = element.appendChild(document.createElement('button'))
    Object.assign(button, { className: 'button small', textContent: action.title, onclick: action.run })
  }
  setTimeout(() => element.remove(), action ? ACTION_TIME : TOAST_TIME)
}

/** What is wrong with a form, and where: the view gives that field, row or list of pictures its name as `data-field`. */
export interface Complaint {
  message: string
  field: string
}

/** Tells what is wrong with a form, and takes the user there. */
export function complain({ message, field }: Complaint): void {
  toast(message)
  const place = document.querySelector<HTMLElement>(`[data-field="${field}"]`)
  const button = place?.matches('button') ? place : place?.querySelector('button')
  if (button) button.focus({ focusVisible: true })
  else markRefused(place)
}

/** Whether a message stands on the page. */
export const isTelling = () => document.querySelector('.message-toast') !== null

/** Copies a text, and says so. */
export const copyText = (text: string, done = '已复制到剪贴板'): Promise<void> =>
  navigator.clipboard.writeText(text).then(
    () => toast(done),
    () => toast('复制失败'),
  )

let closeMask = () => {}

export const hideLoading = (): void => closeMask()

/** Covers the page until `hideLoading`, the function that this gives, or the next route. There is one mask at most. */
export function showLoading(text = '加载中'): () => void {
  hideLoading()
  const mask = document.body.appendChild(block('loading-mask'))
  const spinner = Object.assign(document.createElement('i'), { className: 'spinner' })
  mask.append(spinner, text || '加载中')
  raise(mask)
  closeMask = hashChangeEvent(() => {
    mask.remove()
    closeMask = () => {}
  })
  return hideLoading
}
