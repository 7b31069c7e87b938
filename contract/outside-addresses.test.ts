import { expect, it } from 'vitest'
import { isWebAddress, mayOpenOutside } from './outside-addresses'

it.each([
  ['https://www.kivo.example/help', 'anybody'],
  ['HTTP://kivo.example', 'anybody'],
  ['mailto:help@kivo.example', 'nobody'],
  ['kivolive://island?id=5', 'the client'],
  ['steam://open/settings', 'the client'],
  ['steam://run/440', 'the client'],
  ['file:///etc/passwd', 'nobody'],
  ['javascript:alert(1)', 'nobody'],
  ['ms-msdt:/id PCWDiagnostic', 'nobody'],
  ['C:\\Windows\\System32\\calc.exe', 'nobody'],
  ['\\\\server\\share\\a.exe', 'nobody'],
  ['', 'nobody'],
])('the system may open %s for %s', (address, whom) => {
  expect([isWebAddress(address), mayOpenOutside(address)]).toEqual([whom === 'anybody', whom !== 'nobody'])
})
