import type { AdminAction } from '@/core/api'
import { escapeMarkup, sanitiseMarkup } from '@/core/sanitise'

const TOKEN = /<@([!&])(\d+)>/g
/** The service's word for no colour. */
const NO_COLOR = '#333333'

const colorClass = (color = '') =>
  /^#[\da-f]{3,8}$/i.test(color) && color !== NO_COLOR ? ` data-color="${color}"` : ''

/**
 * The line of an entry as safe markup. Names take the place of their tokens first: to the cleaning a token would look
 * like an element.
 */
export function formatItemContent({ content, roleInfo, targetUserInfo }: AdminAction): string {
  const named = (content ?? '').replace(TOKEN, (_token, kind: string, id: string) => {
    const isRole = kind === '&'
    const name = escapeMarkup((isRole ? roleInfo?.title : targetUserInfo?.nickName) ?? '')
    const color = colorClass(isRole ? roleInfo?.color : targetUserInfo?.color)
    return isRole ? ` <span${color}>${name}</span> ` : ` <strong${color} data-uid="${id}">${name}</strong> `
  })
  return sanitiseMarkup(named)
}
