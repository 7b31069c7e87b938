import type { BillEntry } from '@/core/api'
import { BILL_DIRECTION, BILL_ITEM_TYPE, BILL_TYPE } from '@/core/constants'

/** A piece of a bill's title; names and counts stand out. */
export interface BillPart {
  text: string
  kind?: 'name' | 'count'
}

interface GiftTitle {
  rewardNickname: string
  rewardDNo: string
  targetNickname: string
  targetDNo: string
  giftCount: number
  giftName: string
}

/** The JSON text that gift entries carry; a broken one counts as empty. */
function readJson<T extends object>(text: string | undefined): Partial<T> {
  try {
    return (JSON.parse(text || '{}') as T | null) ?? {}
  } catch {
    return {}
  }
}

function giftParts(
  name: string | undefined,
  number: string,
  { giftCount, giftName }: Partial<GiftTitle>,
): BillPart[] {
  return [
    { text: name ?? '', kind: 'name' },
    { text: ` ${number} 赠送 ` },
    { text: String(giftCount ?? ''), kind: 'count' },
    { text: `个${giftName ?? ''}` },
  ]
}

const isGift = ({ tradeType }: BillEntry) => tradeType === BILL_ITEM_TYPE.GIFT

/** An island's bill names the giver, or of what went out the receiver. */
export function islandBillTitle(entry: BillEntry): BillPart[] {
  if (!isGift(entry)) return [{ text: entry.title ?? '' }]
  const gift = readJson<GiftTitle>(entry.title)
  return entry.direction === BILL_DIRECTION.IN
    ? giftParts(gift.rewardNickname, `(ID：${gift.rewardDNo ?? ''})`, gift)
    : giftParts(gift.targetNickname, `(ID：${gift.targetDNo ?? ''})`, gift)
}

/** A person's bill, of a `BILL_TYPE`. */
export function ownBillTitle(type: number, entry: BillEntry): BillPart[] {
  if (entry.tradeType === BILL_ITEM_TYPE.REFUND) return [{ text: '铃钱退款' }]
  if (entry.tradeType === BILL_ITEM_TYPE.CHARGE) return [{ text: '铃钱充值' }]
  if (!isGift(entry)) return [{ text: entry.title ?? '' }]
  const gift = readJson<GiftTitle>(entry.title)
  const giver = giftParts(gift.rewardNickname, `(${gift.rewardDNo ?? ''})`, gift)
  if (type === BILL_TYPE.MILEAGE) return giver
  const to = { text: '给 ' }
  return entry.direction === BILL_DIRECTION.IN
    ? [to, ...giver]
    : [to, ...giftParts(gift.targetNickname, `(${gift.targetDNo ?? ''})`, gift)]
}

interface GiftPlace {
  channel: string
  giftSubject: string
  islandName: string
  islandNo: string
  commission: string
}

/** What a bill was for, line by line. */
export function billLines(entry: BillEntry): string[] {
  if (!isGift(entry)) return (entry.desc ?? '').split('\n').filter(Boolean)
  const { channel, giftSubject, islandName, islandNo, commission } = readJson<GiftPlace>(entry.desc)
  if (!channel && !islandName) return []
  return [
    `${channel ?? ''} - ${giftSubject ?? ''}`,
    `${islandName ?? ''}（${islandNo ?? ''}）抽成${commission ?? ''}`,
  ]
}
