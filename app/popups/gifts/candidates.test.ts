import { expect, test } from 'vitest'
import type { VoiceMember } from '@/core/types'
import { giftCandidates } from './candidates'

const members = [
  { uid: 1, canSpeak: 1, micStatus: 1, micSortStatus: 3 },
  { uid: 2, canSpeak: 1, micStatus: 1, micSortStatus: 1 },
  { uid: 3, canSpeak: 1, micStatus: 0, micSortStatus: 3 },
  { uid: 4, canSpeak: 0, micStatus: 1, micSortStatus: 2 },
] as VoiceMember[]
const uids = (list: VoiceMember[]) => list.map(({ uid }) => uid)

test('gifts go to those who speak, never to oneself', () => {
  expect(uids(giftCandidates(members, { pattern: 1, uid: 1 }))).toEqual([2])
  expect(uids(giftCandidates(members, { pattern: 2, uid: 1 }))).toEqual([3])
  expect(uids(giftCandidates(members, { pattern: 2, uid: 1, chosen: members[3] }))).toEqual([4])
  const crowd = Array.from({ length: 25 }, (_, index) => ({ ...members[1]!, uid: index + 10 }))
  expect(giftCandidates(crowd, { pattern: 1, uid: 1 })).toHaveLength(20)
})
