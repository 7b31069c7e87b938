import { readdirSync, readFileSync } from 'node:fs'
import { expect, test } from 'vitest'
import { contrast, lay, property } from './theme.fixture'

const TEXT = ['text-1', 'text-2', 'text-3', 'accent', 'danger', 'warning', 'success', 'link']
const GROUNDS = ['bg-2', 'bg-3', 'bg-4', 'bg-input']
/** Text on a tint, and on a full colour. */
const TINTED = [
  ['text-2', 'bg-hover'],
  ['text-2', 'bg-active'],
  ['accent-strong', 'accent-soft'],
  ['danger-strong', 'danger-soft'],
  ['warning', 'warning-soft'],
] as const
const FILLED = [
  ['on-accent', 'accent'],
  ['on-accent', 'accent-strong'],
  ['on-danger', 'danger'],
  ['on-danger', 'danger-strong'],
  ['text-tip', 'bg-tip'],
] as const

test.each(['light', 'dark'])('every text of the %s theme can be read where it stands', (theme) => {
  const of = (name: string) => property(theme, name)
  const figures = [
    ...TEXT.flatMap((text) => GROUNDS.map((ground) => [text, ground, contrast(of(text), of(ground))])),
    ...TINTED.flatMap(([text, tint]) =>
      GROUNDS.map((ground) => [
        text,
        `${tint} over ${ground}`,
        contrast(of(text), lay(of(tint), of(ground))),
      ]),
    ),
    ...FILLED.map(([text, ground]) => [text, ground, contrast(of(text), of(ground))]),
  ]
  expect(figures.filter(([, , figure]) => Number(figure) < 4.5)).toEqual([])
})

test('text on a soft accent or danger takes the strong one', () => {
  const faults = readdirSync('app', { recursive: true, encoding: 'utf8' })
    .filter((file) => /\.(vue|css)$/.test(file))
    .flatMap((file) =>
      [...readFileSync(`app/${file}`, 'utf8').matchAll(/[^{};]*\{([^{}]*)\}/g)]
        .filter(([, rule]) => {
          const [, tint] = /background: var\(--(accent|danger)-soft\)/.exec(rule!) ?? []
          return tint && new RegExp(`\\scolor: var\\(--${tint}\\)`).test(rule!)
        })
        .map(([found]) => `${file}: ${found.trim()}`),
    )
  expect(faults).toEqual([])
})
