import { describe, expect, it } from 'vitest'
import { AUTH_PERMISSION_MAP, authPermission, SEND_MESSAGES, SPEAK, VIEW_CHANNEL } from './permission'

const { checkAdmin, checkListFunAnd, checkListFunOr, addPerm, removePerm, setPermissionValueByType } =
  authPermission

/** Bit 40 lies beyond what a 32-bit operation keeps. */
const HIGH = '10000000000'

describe('a permission check', () => {
  it.each([
    ['a held bit', authPermission.SPEAK('20000'), true],
    ['a bit that is not held', authPermission.SPEAK('10000'), false],
    ['anything for an administrator', authPermission.SPEAK('8'), true],
    ['only held bits when strict, even for an administrator', authPermission.SPEAK('8', true), false],
    ['nothing in an empty value', authPermission.VIEW_CHANNEL(''), false],
    ['nothing in a missing value', authPermission.VIEW_CHANNEL(undefined), false],
    ['a low bit beside a high one', authPermission.VIEW_CHANNEL('10000000040'), true],
    ['no low bit in a high one', authPermission.MANAGE_POINTS(HIGH), false],
    ['the last permission', authPermission.MANAGE_POINTS('2000000'), true],
    ['no administrator in an empty value', checkAdmin(''), false],
    ['the first held bit of a list', checkListFunOr('30', [16, 32]), 16],
    ['no bit of a list', checkListFunOr('40', [16, 32]), undefined],
    ['any list for an administrator', checkListFunOr('8', [16, 32]), true],
    ['no list for an administrator when strict', checkListFunOr('8', [16, 32], true), undefined],
    ['a list of which one bit is missing', checkListFunAnd('10', [16, 32]), false],
    ['a whole list', checkListFunAnd('30', [16, 32]), true],
    ['a whole list for an administrator', checkListFunAnd('8', [16, 32]), true],
  ])('finds %s', (_, result, expected) => expect(result).toBe(expected))

  it('tells the named permissions of a role apart', () => {
    const held = Object.entries(authPermission.getAllAuth('800040', true)).filter(([, has]) => has)
    expect(held.map(([name]) => name)).toEqual(['VIEW_CHANNEL', 'APPLY_MIC'])
    expect(Object.keys(authPermission.getAllAuth('')).length).toBe(22)
  })

  it('can be found from the description that an editor shows', () => {
    const { strKey, key, title } = AUTH_PERMISSION_MAP.SPEAK
    expect([title, key]).toEqual(['语音说话', SPEAK])
    expect(authPermission[strKey]('20000')).toBe(true)
  })
})

describe('editing a value', () => {
  it.each([
    ['adds to nothing', addPerm('', VIEW_CHANNEL), '40'],
    ['leaves a value that has the bit', addPerm('40', VIEW_CHANNEL), '40'],
    ['adds nothing to an administrator', addPerm('8', VIEW_CHANNEL), '8'],
    ['adds to an administrator when strict', addPerm('8', VIEW_CHANNEL, true), '48'],
    ['keeps high bits while adding', addPerm(HIGH, VIEW_CHANNEL), '10000000040'],
    ['removes', removePerm('440', SEND_MESSAGES), '40'],
    ['leaves a value without the bit', removePerm('40', SEND_MESSAGES), '40'],
    ['keeps high bits while removing', removePerm('10000000040', VIEW_CHANNEL), HIGH],
  ])('%s', (_, result, expected) => expect(result).toBe(expected))

  it.each([
    ['deny', { allow: '400', deny: '' }, { allow: '0', deny: '400' }],
    ['allow', { allow: '', deny: '400' }, { allow: '400', deny: '0' }],
    ['default', { allow: '400', deny: '0' }, { allow: '0', deny: '0' }],
    ['else', { allow: '400', deny: '0' }, { allow: undefined, deny: undefined }],
  ])('puts an overwrite to "%s"', (type, overwrite, expected) =>
    expect(setPermissionValueByType(type, overwrite, SEND_MESSAGES)).toEqual(expected),
  )
})
