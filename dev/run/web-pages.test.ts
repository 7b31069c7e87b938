import { expect, it } from 'vitest'
import { nameSettings } from './web-pages'

it('names no setting that a script could not', () => {
  const outsideAppKeys = { 'apps.partner.cn': 'a', 'apps.some-partner.cn': 'b', '3d.partner.cn': 'c' }
  expect(nameSettings({ isTest: false, outsideAppKeys })).toEqual({
    'SETTINGS.isTest': 'false',
    'SETTINGS.outsideAppKeys.apps.partner.cn': '"a"',
  })
})
