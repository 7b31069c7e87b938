import { ref } from 'vue'
import { expect, it } from 'vitest'
import { headOf, useLongText } from './long-text'

it.each([
  ['all of a short text', 'a\nb', 'a\nb'],
  ['no more lines than asked for', 'a\r\nb\rc\nd', 'a\r\nb\rc'],
  ['no more characters, and no half ones', 'abcdefgh🌟', 'abcdefgh'],
])('the beginning of a text has %s', (_, text, head) => expect(headOf(text, 3, 9)).toBe(head))

it('a text of countless lines shows more only when asked, and another one begins anew', async () => {
  const text = ref('\n'.repeat(50_000))
  const { head, isCut, showMore } = useLongText(() => text.value)
  const lines = () => head.value.split('\n').length
  expect([lines(), isCut.value]).toEqual([100, true])
  showMore()
  expect(lines()).toBe(1000)
  text.value = 'short'
  expect([head.value, isCut.value]).toEqual(['short', false])
})
