import { expect, it } from 'vitest'
import { AUTH_PERMISSION_OPERATE_TYPE as STATE, authPermission, PERMISSION } from '../../app/core/permission'
import { channelPermission, hex, parseHex } from './permissions'
import type { Channel, Island } from './types'

const [OWNER, MANAGER, HOLDER, PLAIN] = [1, 2, 3, 4]
const ADMIN_ROLE = 10
const ROLE = 11
const FOR_ROLE = 1
const FOR_MEMBER = 2

type State = (typeof STATE)[keyof typeof STATE]
const { ALLOW, DEFAULT, DENY } = STATE

/** What every member, a role and one member are given in the channel, and who then has the right. */
const CASES: [
  everybody: State,
  role: State,
  member: State,
  granted: boolean,
  holder: boolean,
  plain: boolean,
][] = [
  [DEFAULT, DEFAULT, DEFAULT, true, true, true],
  [DEFAULT, DEFAULT, DEFAULT, false, false, false],
  [DENY, DEFAULT, DEFAULT, true, false, false],
  [ALLOW, DEFAULT, DEFAULT, false, true, true],
  [DENY, ALLOW, DEFAULT, true, true, false],
  [ALLOW, DENY, DEFAULT, false, false, true],
  [DENY, ALLOW, DENY, true, false, false],
  [ALLOW, DENY, ALLOW, false, true, true],
  [DENY, DEFAULT, ALLOW, true, true, false],
]

it.each(Object.entries(PERMISSION))('%s reaches whom the editors give it to', (name, bit) => {
  /** The masks that the client's editors send. */
  const masks = (state: State) => {
    const { allow, deny } = authPermission.setPermissionValueByType(state, { allow: '0', deny: '0' }, bit)
    return { allow: parseHex(allow), deny: parseHex(deny) }
  }
  for (const [everybody, role, member, isGranted, holder, plain] of CASES) {
    const roles = [
      { id: ADMIN_ROLE, permission: PERMISSION.ADMINISTRATOR },
      { id: ROLE, permission: 0 },
    ]
    const members = new Map([
      [OWNER, { roleIds: [] }],
      [MANAGER, { roleIds: [ADMIN_ROLE] }],
      [HOLDER, { roleIds: [ROLE] }],
      [PLAIN, { roleIds: [] }],
    ])
    const island = { uid: OWNER, permission: isGranted ? bit : 0, roles, members } as unknown as Island
    const channel = {
      ...masks(everybody),
      overwrites: [
        { type: FOR_ROLE, relatedId: ROLE, ...masks(role) },
        { type: FOR_MEMBER, relatedId: HOLDER, ...masks(member) },
      ],
    } as unknown as Channel
    const may = (uid: number) =>
      authPermission[name as keyof typeof PERMISSION](hex(channelPermission(island, channel, uid)), true)
    // Somebody who may do everything in the island may also do it here.
    const isAdmin = bit === PERMISSION.ADMINISTRATOR && isGranted
    expect([OWNER, MANAGER, HOLDER, PLAIN].map(may), `${everybody}, ${role}, ${member}`).toEqual([
      true,
      true,
      isAdmin || holder,
      isAdmin || plain,
    ])
  }
})
