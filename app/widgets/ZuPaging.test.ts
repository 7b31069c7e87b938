import { createApp, h } from 'vue'
import { expect, test, vi } from 'vitest'
import ZuPaging from './ZuPaging.vue'

function render(page: InstanceType<typeof ZuPaging>['$props']['page']) {
  const opened: number[] = []
  const root = document.createElement('div')
  vi.stubGlobal('scrollTo', () => {})
  createApp({ render: () => h(ZuPaging, { page, onEvent: (index: number) => opened.push(index) }) }).mount(
    root,
  )
  const items = [...root.querySelectorAll<HTMLElement>('nav > *')]
  items.forEach((item) => item.click())
  return [items.map((item) => item.textContent.trim()).join(' '), opened]
}

test.each([
  ['a single page draws nothing', { pageCount: 1, pageIndex: 1, pages: [1] }, '', []],
  [
    'the first page has no way back',
    { pageCount: 9, pageIndex: 1, previous: 1, next: 2, pages: [1, 2, 0, 9] },
    '1 2 ... 9 下一页',
    [2, 9, 2],
  ],
  [
    'the last page has no way on',
    { pageCount: 9, pageIndex: 9, previous: 8, next: 9, pages: [1, 0, 8, 9] },
    '上一页 1 ... 8 9',
    [8, 1, 8],
  ],
])('%s', (_, page, text, opened) => expect(render(page)).toEqual([text, opened]))
