import { readdirSync, readFileSync } from 'node:fs'
import { expect, test } from 'vitest'

/** What a declaration may say, and what to write where it says something else. */
const RULES = [
  {
    property: /(?<![-\w])font-size: ([^;{}"]+)/g,
    allowed: /^(var\(--(text|icon)-size(-\w+)?\)|inherit)$/,
    advice:
      'var(--text-size), with -s for what stands beside it, -l for titles, -xl or -xxl for headlines; ' +
      'for icons var(--icon-size), -l or -xl',
  },
  {
    property: /(?<![-\w])font: ([^;{}"]+)/g,
    allowed: /^(inherit|var\(--text-size(-\w+)?\) .*)$/,
    advice: 'var(--text-size…) / line height and var(--font)',
  },
  { property: /\bfontSize: ([^,}]+)/g, allowed: /^$/, advice: 'a class whose style has var(--text-size…)' },
  {
    property: /\bborder(?:-\w+)*-radius: ([^;{}"]+)/g,
    allowed: /^(?!.*\d(?:px|em|rem))/,
    advice: 'var(--radius-s), -m or -l, var(--radius-avatar) or var(--radius-round)',
  },
]

const files = readdirSync('app', { recursive: true, encoding: 'utf8' })
  .map((file) => file.replaceAll('\\', '/'))
  .filter((file) => /\.(vue|css)$/.test(file) && file !== 'theme/tokens.css')
  .map((file) => `app/${file}`)

function faultsOf(file: string): string[] {
  const source = readFileSync(file, 'utf8')
  return RULES.flatMap(({ property, allowed, advice }) =>
    [...source.matchAll(property)]
      .filter(([, value = '']) => !allowed.test(value.trim()))
      .map(({ 0: found, index }) => {
        const line = source.slice(0, index).split('\n').length
        return `${file}:${line} says "${found.trim()}". Write ${advice}.`
      }),
  )
}

test('sizes of text, icons and corners come from the theme', () => {
  expect(files.length).toBeGreaterThan(100)
  expect(files.flatMap(faultsOf)).toEqual([])
})

test('no text is smaller than Chinese characters can be read', () => {
  const sizes = readFileSync('app/theme/tokens.css', 'utf8').matchAll(/--text-size.*: (\d+)px/g)
  expect(Math.min(...[...sizes].map(([, size]) => Number(size)))).toBe(12)
})

/** Pages that are pictures from edge to edge have colours of their own. */
const PAINTED = /^app\/(?:www|mobile|shell\/web|gadget\/annual_review)\//
const isNumbered = (rule: string, property: string) =>
  new RegExp(`(?<![-\\w])${property}: (?:#|rgb|white|black)`).test(rule)

test('a text colour that no theme changes stands on a ground that none changes either', () => {
  const faults = files
    .filter((file) => !PAINTED.test(file))
    .flatMap((file) =>
      [...readFileSync(file, 'utf8').matchAll(/[^{};]*\{([^{}]*)\}/g)]
        .filter(([, rule]) => isNumbered(rule!, 'color') && !isNumbered(rule!, 'background'))
        .map(([found]) => `${file}: ${found.trim()}`),
    )
  expect(faults).toEqual([])
})

/** The grounds of pictures: a wall, a film, and a code that reads only on white. */
const OWN_GROUNDS = /\/(?:wall\.css|ZuOverlaySetting\.vue|KiQrCode\.vue)$/

test('a ground is one of the theme’s', () => {
  const faults = files
    .filter((file) => !PAINTED.test(file) && !OWN_GROUNDS.test(file))
    .filter((file) => /(?<![-\w])background(?:-color)?: #/.test(readFileSync(file, 'utf8')))
  expect(faults).toEqual([])
})

test('both themes have every colour', () => {
  const [, light, dark] = readFileSync('app/theme/tokens.css', 'utf8').split(/^\.theme-\w+/m)
  const namesIn = (theme = '') => theme.match(/--[\w-]+(?=:)/g)
  expect(namesIn(dark)).toEqual(namesIn(light))
})
