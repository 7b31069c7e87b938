import type { IslandInfo } from '../../runtime/api'
import { LAUNCH_STATE_TYPE, PAY_TYPE } from '../../runtime/mall-constants'
import type { Goods, MallInfo } from '../api'

export interface Offer {
  text: string
  /** `on` sells; the others only say why not. */
  kind: 'on' | 'off' | 'waiting'
}

/** A member who lacks every role that may buy. Who is no member learns about it from the purchase. */
function lacksRole({ specRoleIds }: Goods, member: IslandInfo['member']): boolean {
  if (!specRoleIds?.length || !member?.roles) return false
  const allowed = specRoleIds.map(String)
  return !member.roles.some(({ id }) => allowed.includes(String(id)))
}

/** Whether the user can buy goods, or the first reason why not. */
export function offerOf(
  goods: Goods,
  {
    basicInfo,
    member,
    isPending,
  }: { basicInfo?: MallInfo; member?: IslandInfo['member']; isPending: boolean },
): Offer | undefined {
  const { state, payType, inventory, buyLimit, launchTime, curUser } = goods
  const off = (text: string): Offer => ({ text, kind: 'off' })
  if (state === LAUNCH_STATE_TYPE.downed) return off('商品已下架')
  if (isPending) return { text: `${launchTime} 开售`, kind: 'waiting' }
  if (payType === PAY_TYPE.currency && basicInfo?.pointsFeatureOpen === false)
    return off('未开启积分系统，不能购买')
  if (payType === PAY_TYPE.money && basicInfo?.businessAllow === false) return off('未开启商业服务，不能购买')
  if (inventory === 0) return off('库存不足，不能购买')
  if (buyLimit && (curUser?.boughtAmount ?? 0) >= buyLimit) return off('超出购买上限')
  if (lacksRole(goods, member)) return off('不满足购买身份组条件')
  return state === LAUNCH_STATE_TYPE.uped ? { text: '立即购买', kind: 'on' } : undefined
}
