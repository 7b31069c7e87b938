import { expect, test, vi } from 'vitest'
import { homepageStyles } from './source'

vi.spyOn(console, 'warn').mockImplementation(() => {})

test.each([
  [
    'nested rules and variables',
    '<style>\n@c: red;\n.a { b { color: @c } }\n</style>',
    '.homepage-ssr .a b { color: red; }',
  ],
  ['a comment at the end', '.a { top: 0 } // end', '.homepage-ssr .a { top: 0; }'],
  ['a brace that ends the wrapper', '} body { display: none } .a {', ''],
  ['a brace that is missing', '.a { top: 0', ''],
  ['a plug-in', '@plugin "https://example.com/x.js"; .a { top: 0 }', ''],
  ['an import', '@import "https://example.com/x.less"; .a { top: 0 }', ''],
  ['no styles', '<style>\n</style>', ''],
])('the styles with %s', async (_, css, compiled) => {
  expect((await homepageStyles(css)).replace(/\s+/g, ' ').trim()).toBe(compiled)
})
