import { toast } from '@/core/utils/feedback'
import { strLen } from '@/core/utils/text'

/** In Chinese characters. */
export const REASON_LENGTH = 32

/** Whether a reason may be sent; tells the user if not. */
export function checkReason(reason: string): boolean {
  const isShort = strLen(reason) <= REASON_LENGTH * 2
  if (!isShort) toast('理由不能大于64个字符或32个汉字')
  return isShort
}
