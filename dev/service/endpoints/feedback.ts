import { defaultServiceSettings } from '../../../contract/service-settings'
import type { Endpoints } from '../http'
import { bot } from '../seed/people'
import { perWorld } from '../world'

const { feedbackRoute, testerRole } = defaultServiceSettings
const { islandId, roleId } = testerRole.production
const TESTER = '柚子汽水'

/** The service's own island, where users say what they think; one of them tests new versions. */
perWorld((world) => {
  const island = world.addIsland({
    id: islandId,
    uid: world.accountByName(bot).uid,
    title: 'Kivo官方交流',
    description: '想法、建议和问题都可以写在这里',
    typeName: '官方',
    verified: true,
  })
  world.addChannel(island, { id: Number(feedbackRoute.production.split('/').at(-1)), title: '意见反馈' })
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
