import { expect, test } from 'vitest'
import type { IslandMember, Role } from '@/core/types'
import { permissionFields, type Restriction } from './restrictions'

const rule = (right: Restriction['right'], members: number[], roles: number[], isOn = true): Restriction => ({
  right,
  isOn,
  members: members.map((uid) => ({ uid }) as IslandMember),
  roles: roles.map((id) => ({ id }) as Role),
})
const member = (relatedId: string) => ({ type: 2, relatedId })
const role = (relatedId: string) => ({ type: 1, relatedId })

test.each<[about: string, rules: Restriction[], deny: string, allowed: unknown]>([
  ['is open to all', [rule('VIEW_CHANNEL', [1], [], false)], '0', undefined],
  ['nobody may see', [rule('VIEW_CHANNEL', [], [])], '40', []],
  [
    'gives equal rights in one entry',
    [rule('VIEW_CHANNEL', [20, 3], [7]), rule('PUBLISH_ARTICLES', [3], [7])],
    '2040',
    [
      { allow: '2040', relatedIds: [member('3'), role('7')] },
      { allow: '40', relatedIds: [member('20')] },
    ],
  ],
  [
    'gives different rights in two',
    [rule('VIEW_CHANNEL', [5], []), rule('PUBLISH_ARTICLES', [], [7])],
    '2040',
    [
      { allow: '40', relatedIds: [member('5')] },
      { allow: '2000', relatedIds: [role('7')] },
    ],
  ],
])('a channel that %s', (_about, rules, deny, allowed) => {
  const fields = permissionFields(rules)
  expect(fields.deny).toBe(deny)
  expect(fields.permissionsJson && JSON.parse(fields.permissionsJson)).toEqual(allowed)
})
