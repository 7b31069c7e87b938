import { expect, it } from 'vitest'
import { useCursorList } from './requests'

it('tries again what has failed: a refresh from the start, the next page after the old ones', async () => {
  const asked: (string | undefined)[] = []
  let isDown = false
  const pages = useCursorList(async (context) => {
    asked.push(context)
    if (isDown) throw new Error('down')
    // The first page is empty, as where the service leaves out what the reader may not see.
    const page = Number(context ?? 0)
    return { list: page ? [page] : [], hasMore: page < 2, context: String(page + 1) }
  })
  await pages.reload()
  await pages.more()
  isDown = true
  await pages.more()
  await pages.reload()
  expect(pages.list.value).toEqual([1])
  isDown = false
  await pages.more()
  await pages.more()
  await pages.more()
  await pages.more()
  expect(pages.list.value).toEqual([1, 2])
  expect(asked).toEqual([undefined, '1', '2', undefined, undefined, '1', '2'])
})
