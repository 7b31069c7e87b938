import { expect, it, vi } from 'vitest'
import { markedMarkup } from '@/widgets/editor'
import { addPictures, MAX_SIZE, storePictures, type Picture } from './picture-list'
import { readPlainText } from './plain-text'

vi.mock('@/core/utils/images', async (original) => ({
  ...(await original<object>()),
  imageSize: async () => ({ width: 4, height: 3 }),
}))

const file = (name: string, size = 1) => Object.defineProperty(new File(['x'], name), 'size', { value: size })
const stored = (name: string) => ({ resourceUrl: `https://a/${name}`, resourceType: 1 })

it('takes nine pictures and none that is too large', () => {
  const before: Picture[] = ['1', '2', '3', '4'].map(stored)
  const many = Array.from({ length: 12 }, (_, index) => file(`${index}`))
  const { list, hasLarge } = addPictures(before, [file('large', MAX_SIZE), ...many])
  expect(list.map((one) => ('file' in one ? one.file.name : one.resourceUrl.slice(-1)))).toEqual([
    ...'1234',
    ...'01234',
  ])
  expect(hasLarge).toBe(true)
  expect(addPictures(before, [file('large', MAX_SIZE)])).toEqual({ list: before, hasLarge: true })
})

it('stores new pictures only, each in its place', async () => {
  const { list } = addPictures([stored('1')], [file('a', 7)])
  const upload = vi.fn(async (files: File[]) => files.map(({ name }) => `https://b/${name}`))
  expect(await storePictures([...list, stored('2')], upload)).toEqual([
    stored('1'),
    { resourceUrl: 'https://b/a', resourceType: 1, width: 4, height: 3, size: 7, isOriginalPhoto: 1 },
    stored('2'),
  ])
  upload.mockClear()
  await storePictures([stored('1')], upload)
  expect(upload).not.toHaveBeenCalled()
})

it('shows a text with its mentions again and reads it back as it was', () => {
  const text = {
    content: '@Kai 和 @Kai 在 #大厅 <b>&amp;',
    mentionTargetsJson:
      '[{"s":0,"l":4,"mentionTargetId":"5","mentionTargetType":"1"},{"s":7,"l":4,"mentionTargetId":"6","mentionTargetType":"1"}]',
    hashtagJson: '[{"s":14,"l":3,"t":1,"u":"kivolive://channel?id=9&islandId=7"}]',
  }
  const field = Object.assign(document.createElement('div'), { innerHTML: markedMarkup(text) })
  expect([...field.querySelectorAll('[contenteditable=false]')].map((one) => one.textContent)).toEqual([
    '@Kai',
    '@Kai',
    '#大厅',
  ])
  expect(readPlainText(field, 7)).toEqual(text)
  field.textContent = ' \n'
  expect(readPlainText(field, 7)).toEqual({})
})
