import { expect, it } from 'vitest'
import { getAuditIslandData, getAuditNickName, getAuditUserData } from './audit'

const user = { uid: 1, nickName: 'old', auditNickName: 'new', avatarUrl: 'a.png', auditAvatarUrl: '' }

it.each([
  { who: 'its owner', record: user, viewer: 1, shown: 'new' },
  { who: 'somebody else', record: user, viewer: 2, shown: 'old' },
  {
    who: 'a signed-out viewer of a record without owner',
    record: { ...user, uid: 0 },
    viewer: 0,
    shown: 'old',
  },
  {
    who: 'the owner of an island nickname',
    record: { ...user, useGroupNickName: 1 },
    viewer: 1,
    shown: 'old',
  },
])('shows $who the nickname "$shown"', ({ record, viewer, shown }) => {
  expect(getAuditNickName(record, viewer)).toBe(shown)
})

it('copies records with their values under review', () => {
  expect(getAuditUserData(user, 1)).toMatchObject({ nickName: 'new', avatarUrl: 'a.png' })
  const island = { id: 1, title: 'old', auditTitle: 'new', coverUrl: 'c.png' }
  expect(getAuditIslandData(island)).toMatchObject({ title: 'new', coverUrl: 'c.png' })
  expect(island.title).toBe('old')
})
