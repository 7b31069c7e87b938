import { expect, test } from 'vitest'
import { shallowRef } from 'vue'
import { useCandidates } from './chosen'

const member = (uid: number) => ({ uid, nickName: String(uid), avatarUrl: '' })

test('only the last change of a member is saved, and later pages list nobody twice', () => {
  const stored = shallowRef([1, 2].map(member))
  const { members, add, remove, changes } = useCandidates(stored)
  remove(member(1))
  add(member(1))
  add(member(5))
  add(member(6))
  remove(member(6))
  remove(member(2))
  const uids = () => members.value.map(({ uid }) => uid)
  expect(uids()).toEqual([5, 1])
  expect(changes()).toEqual({ uids: '1,5', delUids: '6,2' })
  stored.value = [1, 2, 3, 5, 6].map(member)
  expect(uids()).toEqual([5, 1, 3])
})
