import { expect, test } from 'vitest'
import { compileStyles } from './compile'

const compiled = async (source: string) => (await compileStyles(source)).replace(/\s+/g, ' ').trim()

test.each([
  ['nested rules and variables', '@c: red;\n.a { b { color: @c } }', '.homepage-ssr .a b { color: red; }'],
  ['a comment at the end', '.a { top: 0 } // end', '.homepage-ssr .a { top: 0; }'],
])('styles with %s compile below the wrapper', async (_, source, css) => {
  expect(await compiled(source)).toBe(css)
})

test.each([
  ['a brace that ends the wrapper', '} body { display: none } .a {'],
  ['a brace that is missing', '.a { top: 0'],
  ['a plug-in', '@plugin "https://example.com/x.js"; .a { top: 0 }'],
  ['an import', '@import "https://example.com/x.less"; .a { top: 0 }'],
])('styles with %s are refused', async (_, source) => {
  await expect(compileStyles(source)).rejects.toBeDefined()
})
