import { expect, it } from 'vitest'
import { accountInfoOf, changesOf, complaintAbout } from './profile'
import { homeIn, regionOf } from './regions'

const saved = accountInfoOf({ uid: 1, nickName: '阿狸', avatarUrl: 'a.png', sex: 0 })

it.each([
  ['16 Chinese characters', { nickName: '狸'.repeat(16) }, 1, undefined],
  ['17 Chinese characters', { nickName: '狸'.repeat(17) }, 1, '昵称最多16个字'],
  ['31 letters', { nickName: 'a'.repeat(31) }, 1, undefined],
  ['a long signature', { sign: '早'.repeat(101) }, 9, '个性签名最多100个字'],
  ['six lines', { sign: '1\n2\n3\n4\n5\n6' }, 6, '个性签名最多5行'],
  ['a name of blanks', { nickName: ' ' }, 1, '昵称不能为空'],
  ['a name that turns the text round', { nickName: 'a\u202eb' }, 1, '昵称含有非法符号'],
])('%s', (_, edits, lines, complaint) => {
  expect(complaintAbout({ ...saved, ...edits }, lines)).toBe(complaint)
})

it('saves what was changed and nothing else', () => {
  expect(changesOf({ ...saved, sex: 1, usingNftAvatar: 1 }, saved)).toEqual({ sex: 1 })
  expect(changesOf({ ...saved, nickName: ' 阿狸 ' }, saved)).toEqual({})
  expect(changesOf({ ...saved, nickName: ' 阿 狸 ' }, saved)).toEqual({ nickName: '阿 狸' })
})

it.each([
  ['浙江省', '杭州市', ['100000', '330000', '330100']],
  ['', '杭州', ['100000', '330000', '330100']],
  ['吉林省', '吉林市', ['100000', '220000', '220200']],
  ['重庆市', '重庆市', ['100000', '500000']],
  ['海外', '海外', ['900000']],
  ['', '巴黎', ['900000']],
  ['', '', ['000000']],
])('who lives in %s %s finds it chosen', (province, city, path) => {
  expect(regionOf({ province, city })).toEqual(path)
  const official = homeIn(path)
  expect(regionOf(official)).toEqual(path)
  if (province) expect(official).toEqual({ province, city })
})
