import type { getWithdrawInfo } from '@/core/api'
import { PAY_CHANNEL_TYPE } from '@/core/constants'
import { toHundredths } from '@/core/utils/money'

interface Wish {
  isAgreed: boolean
  /** A `PAY_CHANNEL_TYPE`; 0 until one is chosen. */
  channelType: number
  /** Yuan as typed. */
  amount: string
}
type Profile = Partial<Awaited<ReturnType<typeof getWithdrawInfo>>>

const MIN_AMOUNT = 100

/** What still keeps the user from a pay-out; nothing when it can be asked for. `settled` is in hundredths of a yuan. */
export function complaintAbout({ isAgreed, channelType, amount }: Wish, profile: Profile, settled: number) {
  if (!isAgreed) return '请勾选相关协议'
  if (!profile.realName) return '请进行实名认证'
  if (!channelType) return '请选择提现方式'
  if (channelType === PAY_CHANNEL_TYPE.ALIPAY && !profile.alipayAccount) return '请输入支付宝账号'
  if (channelType === PAY_CHANNEL_TYPE.WXPAY && !profile.hasBindWechat) return '请验证微信账号'
  if (!/\d/.test(amount)) return '请输入提现金额'
  if (toHundredths(amount) > settled) return '可提现余额不足'
  if (toHundredths(amount) < MIN_AMOUNT) return '最低提现1.00元'
  return undefined
}
