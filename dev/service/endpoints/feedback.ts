import { defaultServiceSettings } from '../../../contract/service-settings'
import type { Endpoints } from '../http'
import { perWorld } from '../world'

const { islandId, roleId } = defaultServiceSettings.testerRole.production
const TESTER = '柚子汽水'

/** One of the users tests new versions. */
perWorld((world) => {
  const island = world.islands.get(islandId)!
  const role = { title: '内测用户', level: 1, color: '', fancyColor: '', permission: 0, description: '' }
  island.roles.push({ ...role, id: roleId })
  world.addMember(island, world.accountByName(TESTER).uid, { roleIds: [roleId] })
  return island
})

export const feedback: Endpoints = {
  '/islandIdentity/{islandId}/roles/{roleId}/check'({ params, user, world }) {
    const member = world.islands.get(Number(params.islandId))?.members.get(user.uid)
    return { hasRole: member?.roleIds.includes(Number(params.roleId)) ?? false, isMember: Boolean(member) }
  },
}
