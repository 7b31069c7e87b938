import { expect, it } from 'vitest'
import { mayOpenOutside } from './outside-addresses'

it.each([
  ['https://www.kivo.example/help', true],
  ['HTTP://kivo.example', true],
  ['mailto:help@kivo.example', false],
  ['kivolive://island?id=5', true],
  ['steam://open/settings', true],
  ['steam://run/440', true],
  ['file:///etc/passwd', false],
  ['javascript:alert(1)', false],
  ['ms-msdt:/id PCWDiagnostic', false],
  ['C:\\Windows\\System32\\calc.exe', false],
  ['\\\\server\\share\\a.exe', false],
  ['', false],
])('the system may open %s: %s', (address, may) => {
  expect(mayOpenOutside(address)).toBe(may)
})
