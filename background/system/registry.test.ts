import { expect, it } from 'vitest'
import { memoryRegistry, readExportedKey, type Registry } from './registry'
import {
  checkAutoStart,
  checkKivoliveProtocal,
  COMMAND_KEY,
  RUN_KEY,
  SCHEME_KEY,
  setAutoStart,
} from './registry-entries'

const kivo = 'C:\\Program Files\\Kivo\\Kivo.exe'

it('reads an exported key', () => {
  const exported = [
    '\uFEFFWindows Registry Editor Version 5.00',
    '',
    `[HKEY_CURRENT_USER\\${RUN_KEY}]`,
    '@="default"',
    '"Kivo"="\\"C:\\\\程序\\\\Kivo.exe\\" --hidden"',
    '"Count"=dword:00000001',
    '"Empty"=""',
    '',
    `[HKEY_CURRENT_USER\\${RUN_KEY}\\Below]`,
    '"Other"="x"',
    '',
  ].join('\r\n')
  expect(readExportedKey(exported)).toEqual({
    '': 'default',
    Kivo: '"C:\\程序\\Kivo.exe" --hidden',
    Empty: '',
  })
})

it('starts with the system as the user chose', async () => {
  const registry = memoryRegistry()
  const state = (path = kivo) => checkAutoStart(registry, path)
  expect(await state()).toEqual({ appAutoStart: false, startInTray: false })

  await setAutoStart(registry, kivo, true, true)
  expect(await registry.list(RUN_KEY)).toEqual({ Kivo: `"${kivo}" --hidden` })
  expect(await state()).toEqual({ appAutoStart: true, startInTray: true })
  expect(await state('D:\\Kivo\\Kivo.exe')).toMatchObject({ appAutoStart: false })

  await setAutoStart(registry, kivo, true, false)
  expect(await state()).toEqual({ appAutoStart: true, startInTray: false })

  await setAutoStart(registry, kivo, false, false)
  await setAutoStart(registry, kivo, false, false)
  expect(await state()).toEqual({ appAutoStart: false, startInTray: false })
})

it('registers the link scheme once, whichever copy of the program did it', async () => {
  const registry = memoryRegistry()
  await checkKivoliveProtocal(registry, kivo)
  expect(await registry.list(SCHEME_KEY)).toEqual({ '': 'URL:kivolive', 'URL Protocol': '' })
  expect(await registry.list(COMMAND_KEY)).toEqual({ '': `"${kivo}" -- "%1"` })

  await checkKivoliveProtocal(registry, 'D:\\Other\\Kivo.exe')
  expect(await registry.list(COMMAND_KEY)).toEqual({ '': `"${kivo}" -- "%1"` })
})

it('goes on when the registry is closed to the program', async () => {
  const fail = () => Promise.reject(new Error('denied'))
  const closed: Registry = { list: fail, put: fail, remove: fail }
  expect(await checkAutoStart(closed, kivo)).toEqual({ appAutoStart: false, startInTray: false })
  await setAutoStart(closed, kivo, true, false)
  await checkKivoliveProtocal(closed, kivo)
})
