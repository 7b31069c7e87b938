/** What two users can exchange with each other. */
import type { Id } from '@/core/types'
import type { HandbookItemRecord } from '../../runtime/api'
import { apiRequest } from '../../runtime/requests'

export interface Comparison {
  /** What the user gives away and the other one looks for. */
  iHaveOtherWantList?: HandbookItemRecord[]
  otherHaveIWantList?: HandbookItemRecord[]
}

export const getExchangeInfo = (fields: { type: number; otherUid: Id }) =>
  apiRequest.post<Comparison>('/animalCrossingItem/exchangeInfo', fields, {
    needs: { iHaveOtherWantList: [], otherHaveIWantList: [] },
  })

const said = (names: string[]) => names.map((name) => `${name} `).join('') || '无'

/** The message that offers an exchange. */
export const offerOf = (give: string[], take: string[]): string =>
  `我可以给：\r\n${said(give)}\r\n\r\n我想要：\r\n${said(take)}`
