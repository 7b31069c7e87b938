import type { AdminAction } from '@/core/api'
import { sanitiseMarkup } from '@/core/sanitise'
import { escapeMarkup } from '@/core/utils/escape-markup'

const TOKEN = /<@([!&])(\d+)>/g
/** The service's word for no colour. */
const NO_COLOR = '#333333'

const colorClass = (color = '') =>
  /^#[\da-f]{3,8}$/i.test(color) && color !== NO_COLOR ? ` data-color="${color}"` : ''

/**
 * Puts the names that an entry holds in the place of their tokens; to the cleaning a token would look like an element.
 */
export const withNames = ({ content, roleInfo, targetUserInfo }: AdminAction): string =>
  (content ?? '').replace(TOKEN, (_token, kind: string, id: string) => {
    const isRole = kind === '&'
    const name = escapeMarkup((isRole ? roleInfo?.title : targetUserInfo?.nickName) ?? '')
    const color = colorClass(isRole ? roleInfo?.color : targetUserInfo?.color)
    return isRole ? ` <span${color}>${name}</span> ` : ` <strong${color} data-uid="${id}">${name}</strong> `
  })

/** The line of an entry as safe markup. */
export const formatItemContent = (action: AdminAction): string => sanitiseMarkup(withNames(action))
