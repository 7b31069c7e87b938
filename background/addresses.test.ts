import { expect, it } from 'vitest'
import { isSamePage, isSameSite } from './addresses'
import {
  argumentsOfNextStart,
  hasSwitch,
  linkInArguments,
  linkInCommandLine,
  switchValue,
} from './command-line'

it.each([
  ['https://www.kivo.example/thirdLogin/qqBind?code=1&state=2', true],
  ['https://www.kivo.example/thirdLogin/qqBind/?code=1', true],
  ['https://evil.example/?next=https://www.kivo.example/thirdLogin/qqBind', false],
  ['https://www.kivo.example.evil.example/thirdLogin/qqBind', false],
  ['http://www.kivo.example/thirdLogin/qqBind', false],
  ['https://www.kivo.example/thirdLogin/qqBindings', false],
  ['about:blank', false],
])('an outside sign-in has come back at %s: %s', (address, isBack) => {
  expect(isSamePage(address, 'https://www.kivo.example/thirdLogin/qqBind')).toBe(isBack)
})

it('knows the pages of the app scheme by their host', () => {
  expect(isSameSite('app://./index.html#/channel', 'app://./index.html')).toBe(true)
  expect(isSameSite('app://elsewhere/index.html', 'app://./index.html')).toBe(false)
  expect(isSameSite('https://./index.html', 'app://./index.html')).toBe(false)
})

it('knows the pages beside the client from the client', () => {
  expect(isSamePage('app://./index.html?a=1#/channel', 'app://./index.html')).toBe(true)
  expect(isSamePage('app://./gadget/mall.html', 'app://./index.html')).toBe(false)
})

it('takes nothing after -- for a switch: it is the text of a link', () => {
  const args = ['Kivo.exe', '--profile=own', '--', 'kivolive://a', '--profile=evil', '--hidden']
  expect(switchValue(args, 'profile')).toBe('own')
  expect(switchValue(args.slice(2), 'profile')).toBeUndefined()
  expect(hasSwitch(args, 'hidden')).toBe(false)
  expect(hasSwitch(['Kivo.exe', '--hidden'], 'hidden')).toBe(true)
})

it.each([
  [['--hidden', '--lang=zh-CN'], undefined, ['--lang=zh-CN']],
  [['main.js', '--former=7', '--', 'kivolive://old'], undefined, ['main.js']],
  [['kivolive://old'], 'kivolive://new', ['--', 'kivolive://new']],
])('a start with %j is followed by one with the link %s as %j', (args, link, next) => {
  expect(argumentsOfNextStart(args, link)).toEqual(next)
})

it('finds the app link of a start', () => {
  const link = 'kivolive://channel/1/2'
  expect(linkInArguments(['Kivo.exe', '--', link], 1)).toBe(link)
  expect(linkInArguments(['node', link, '--hidden'], 2)).toBeUndefined()
  expect(linkInArguments(['Kivo.exe', `x${link}`], 1)).toBeUndefined()

  expect(linkInCommandLine('x kivolive://island/5?a=1&b=2.3 y')).toBe('kivolive://island/5?a=1&b=2')
  expect(linkInCommandLine('"C:\\Kivo.exe" --hidden')).toBeUndefined()
})
