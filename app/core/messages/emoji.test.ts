import { readdirSync } from 'node:fs'
import { expect, it } from 'vitest'
import { emojiRenderer, splitEmoji } from './emoji'

it('every emoji that is recognised has a picture', () => {
  const pictures = readdirSync('node_modules/@twemoji/svg').filter((name) => name.endsWith('.svg'))
  const emojiOf = (name: string) =>
    String.fromCodePoint(
      ...name
        .replace('.svg', '')
        .split('-')
        .map((point) => parseInt(point, 16)),
    )
  const wrong = pictures.filter((name) => {
    const [piece, ...rest] = splitEmoji(emojiOf(name))
    return piece?.url && (!piece.url.endsWith(`/emoji/${name}`) || rest.length > 0)
  })
  expect(wrong).toEqual([])
  expect(pictures.length).toBeGreaterThan(3000)
})

it.each([
  ['plain 文字 1 # © ™', 'plain 文字 1 # © ™'],
  ['a😄b', 'a[😄]b'],
  ['1️⃣☝👍🏽👨‍👩‍👧🇨🇳❤️', '[1️⃣][☝][👍🏽][👨‍👩‍👧][🇨🇳][❤️]'],
])('draws %s', (text, drawn) => {
  const element = document.createElement('div')
  element.textContent = text
  emojiRenderer.parse(element)
  const shown = [...element.childNodes].map((node) =>
    node instanceof HTMLImageElement ? `[${node.alt}]` : node.textContent,
  )
  expect(shown.join('')).toBe(drawn)
  element.innerHTML = emojiRenderer.parse(text)
  expect(element.querySelectorAll('img.emoji')).toHaveLength(drawn.split('[').length - 1)
})

it('tells one emoji from a text', () => {
  expect(['😄', '❤️', '😄😄', 'a', ''].map(emojiRenderer.test)).toEqual([true, true, false, false, false])
})
