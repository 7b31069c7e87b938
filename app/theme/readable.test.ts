import { readdirSync, readFileSync } from 'node:fs'
import { expect, test } from 'vitest'
import { GRADIENT_COLOR } from '@/core/constants'
import { readableColor, readableGradient, tagStyle } from './readable'

const tokens = readFileSync('app/theme/tokens.css', 'utf8')
const rule = (theme: string) => tokens.slice(tokens.indexOf(`.theme-${theme}`)).split('}')[0]!

type Paint = [red: number, green: number, blue: number, share: number]
function property(theme: string, name: string): Paint {
  const [, value = ''] = new RegExp(`--${name}: (.+);`).exec(rule(theme)) ?? []
  const hex = value.match(/[\da-f]{2}/gi)
  if (value.startsWith('#')) return [...hex!.map((pair) => Number.parseInt(pair, 16)), 1] as Paint
  const [red, green, blue, share] = value.match(/[\d.]+/g)!.map(Number)
  return [red!, green!, blue!, share! / 100]
}
const lay = ([red, green, blue, share]: Paint, [r, g, b]: Paint): Paint => [
  red * share + r * (1 - share),
  green * share + g * (1 - share),
  blue * share + b * (1 - share),
  1,
]
function luminance([red, green, blue]: Paint): number {
  const parts = [red, green, blue].map((byte) => {
    const share = byte / 255
    return share <= 0.04045 ? share / 12.92 : ((share + 0.055) / 1.055) ** 2.4
  })
  return parts[0]! * 0.2126 + parts[1]! * 0.7152 + parts[2]! * 0.0722
}
function contrast(text: string | Paint, ground: Paint): number {
  const paint =
    typeof text === 'string'
      ? [...text.match(/[\da-f]{2}/gi)!.map((pair) => Number.parseInt(pair, 16)), 1]
      : text
  const own = luminance(paint as Paint)
  const [low, high] = [own, luminance(ground)].sort((one, other) => one - other)
  return (high! + 0.05) / (low! + 0.05)
}

/**
 * Every ground on which names stand: the columns, the conversation and pop-ups, and their hovered and selected rows.
 */
const groundsOf = (theme: string) =>
  ['bg-2', 'bg-3', 'bg-4'].flatMap((surface) => {
    const ground = property(theme, surface)
    return [ground, ...['bg-hover', 'bg-active'].map((state) => lay(property(theme, state), ground))]
  })

const chosen = [
  '#000000',
  '#ffffff',
  '#0000ff',
  '#ffff00',
  '#ff0000',
  '#00ff00',
  '#e08a1e',
  '#3ba776',
  '#4c8dff',
]

test.each(['light', 'dark'])(
  'a name in any colour can be read in the %s theme, on selected rows too',
  (theme) => {
    const stops = GRADIENT_COLOR.flatMap(({ color }) => color.match(/#\w{6}/g)!)
    for (const color of [...chosen, ...stops]) {
      const [light, dark] = readableColor(color).match(/#\w{6}/g)!
      for (const ground of groundsOf(theme))
        expect(contrast(theme === 'light' ? light! : dark!, ground), color).toBeGreaterThanOrEqual(4.5)
    }
  },
)

test('a colour that can be read already stays as it was chosen', () => {
  expect(readableColor('#7a1020')).toMatch(/^light-dark\(#7a1020, /)
  expect(readableColor('#ffd9a0')).toMatch(/, #ffd9a0\)$/)
  expect(readableColor('tomato')).toBe('tomato')
  expect(readableGradient('linear-gradient(45deg, #7a1020 0%, #ffd9a0 100%)')).toMatch(
    /^linear-gradient\(45deg in srgb-linear, light-dark\(#7a1020, #\w{6}\) 0%, light-dark\(#\w{6}, #ffd9a0\) 100%\)$/,
  )
})

test('the title of a tag can be read on the colour of the tag', () => {
  for (const color of chosen) {
    const ground = [
      ...color
        .slice(1)
        .match(/../g)!
        .map((pair) => Number.parseInt(pair, 16)),
      1,
    ] as Paint
    expect(contrast(tagStyle(color).color!, ground), color).toBeGreaterThanOrEqual(4.5)
  }
})

test('text on the soft accent can be read, and takes the strong one everywhere', () => {
  for (const theme of ['light', 'dark'])
    for (const surface of ['bg-3', 'bg-4']) {
      const ground = lay(property(theme, 'accent-soft'), property(theme, surface))
      expect(contrast(property(theme, 'accent-strong'), ground), theme).toBeGreaterThanOrEqual(4.5)
    }
  const faults = readdirSync('app', { recursive: true, encoding: 'utf8' })
    .filter((file) => /\.(vue|css)$/.test(file))
    .flatMap((file) =>
      [...readFileSync(`app/${file}`, 'utf8').matchAll(/[^{};]*\{([^{}]*)\}/g)]
        .filter(
          ([, rule]) =>
            /background: var\(--accent-soft\)/.test(rule!) && /\scolor: var\(--accent\)/.test(rule!),
        )
        .map(([found]) => `${file}: ${found.trim()}`),
    )
  expect(faults).toEqual([])
})
