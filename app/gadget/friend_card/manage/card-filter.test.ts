import { expect, it } from 'vitest'
import { filterFields, newFilter, type CardFilter } from './card-filter'

const NONE = {
  hiddenArrStr: '',
  genderArrStr: '',
  socialAimArrStr: '',
  educationArrStr: '',
  incomeArrStr: '',
  matchmakerTagArrStr: '',
}

it.each<[Partial<CardFilter>, object]>([
  [{}, {}],
  [{ ageRange: [20, 50] }, { ageRangeStart: 20, ageRangeEnd: -1 }],
  [{ ageRange: [20, 30] }, { ageRangeStart: 20, ageRangeEnd: 30 }],
  [{ genderArrStr: ['女', '男'] }, { genderArrStr: '0,1' }],
  [{ hiddenArrStr: ['隐藏'] }, { hiddenArrStr: '1' }],
  // An island's own tag may be called like one of the fixed labels.
  [{ matchmakerTagArrStr: ['男', '会做饭'] }, { matchmakerTagArrStr: '男,会做饭' }],
])('asks the service for %j', (chosen, fields) => {
  expect(filterFields({ ...newFilter(), ...chosen })).toEqual({ ...NONE, ...fields })
})
