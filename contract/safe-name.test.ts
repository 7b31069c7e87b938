import { expect, it } from 'vitest'
import { safeName } from './safe-name'

it.each([
  ['合影 2024.png', '合影 2024.png'],
  ['../../.ssh/authorized_keys', 'authorized_keys'],
  ['..\\..\\Windows\\System32\\evil.dll', 'evil.dll'],
  ['C:\\autoexec.bat', 'autoexec.bat'],
  ['a<b>c:"d"|e?*.txt', 'abcde.txt'],
  ['photo\u202Egnp.exe', 'photognp.exe'],
  ['line\r\nbreak\u0000.txt', 'linebreak.txt'],
  ['report.exe. . ', 'report.exe'],
  ['CON', '_CON'],
  ['nul.txt', '_nul.txt'],
  ['com1 .log', '_com1 .log'],
  ['console.log', 'console.log'],
  ['..', 'download'],
  ['folder/', 'download'],
  ['', 'download'],
])('%j is saved as %j', (name, saved) => {
  expect(safeName(name)).toBe(saved)
})

it('shortens a name that no folder could hold, but keeps its extension', () => {
  const saved = safeName(`${'岛'.repeat(5000)}.png`)
  expect(saved).toMatch(/^岛+\.png$/)
  expect(new TextEncoder().encode(saved).length).toBeLessThanOrEqual(200)
  expect(new TextEncoder().encode(safeName(`a.${'x'.repeat(5000)}`)).length).toBeLessThanOrEqual(200)
})
