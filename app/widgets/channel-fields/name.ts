import { toast } from '@/core/utils/feedback'
import { strLen } from '@/core/utils/text'

/** In Chinese characters. */
export const MAX_NAME = 16

/** Whether a new island, channel or group may have this name; tells the user if not. */
export function isValidName(name: string, what: '群' | '频道' | '分组'): boolean {
  if (!name.trim()) toast(`${what}名不能为空`)
  else if (strLen(name) > MAX_NAME * 2) toast(`${what}名长度不能大于32个字符或16个汉字`)
  else return true
  return false
}
