import type { ShareRatio } from '../../../app/core/api'
import { ITEM, PERMISSION, STATUS } from '../codes'
import { refuse, type Endpoints } from '../http'
import { islandFor } from '../lookup'
import type { Island } from '../types'
import { perWorld, type World } from '../world'

const TYPE = { island: 1, role: 2 }
const ON = 1
const PLATFORM = 10

const ratios = perWorld(() => new Map<number, ShareRatio[]>())

function ratiosOf(world: World, { id: islandId }: Island): ShareRatio[] {
  const known = ratios(world).get(islandId)
  if (known) return known
  const first = { id: world.nextNumber(), islandId, type: TYPE.island }
  const made = [{ ...first, islandRatio: 10, platRatio: PLATFORM, userRatio: 80 }]
  ratios(world).set(islandId, made)
  return made
}

/** How a gift to the member is shared: the foremost role with a split of its own has the say. */
export function shareFor(world: World, island: Island, uid: number): ShareRatio {
  const known = ratiosOf(world, island)
  const roleIds = island.members.get(uid)?.roleIds ?? []
  const role = island.roles.find(
    ({ id }) => roleIds.includes(id) && known.some((one) => one.relatedId === id),
  )
  return known.find((one) => one.relatedId === role?.id && (role || one.type === TYPE.island))!
}

export const giftShares: Endpoints = {
  '/island/v4/business/island/is/white': () => ({ inWhite: true }),
  '/island/v4/business/island/gifts/sys/switch'(call) {
    const island = islandFor(call, PERMISSION.ADMINISTRATOR)
    const isOn = Number(call.fields.status) === ON
    if (isOn && island.uid !== call.user.uid) refuse(STATUS.noPermission, '只有群主可以开启')
    island.giftsOpen = isOn
    call.publish.island(island, ITEM.giftsOpen, { islandId: island.id, isGiftsOpen: Number(isOn) })
  },
  '/island/v4/business/island/share/ratio/list': (call) =>
    ratiosOf(call.world, islandFor(call, PERMISSION.ADMINISTRATOR)),
  '/island/v4/business/island/share/ratio/update'(call) {
    const island = islandFor(call, PERMISSION.ADMINISTRATOR)
    const given = JSON.parse(call.fields.ratioArrayJson || '[]') as ShareRatio[]
    const removed = JSON.parse(call.fields.deleteIdArrayJson || '[]') as number[]
    const isWhole = ({ islandRatio, platRatio, userRatio }: ShareRatio) =>
      islandRatio >= 0 &&
      userRatio >= 0 &&
      platRatio === PLATFORM &&
      islandRatio + userRatio === 100 - platRatio
    if (!given.every(isWhole)) refuse(STATUS.refused, '请输入正确分成比例')
    const changed = given.map((ratio) => ({ ...ratio, id: ratio.id ?? call.world.nextNumber() }))
    const kept = ratiosOf(call.world, island).filter(
      ({ id = 0 }) => !removed.includes(id) && !changed.some((one) => one.id === id),
    )
    const all = [...changed, ...kept]
    ratios(call.world).set(island.id, all)
  },
}
