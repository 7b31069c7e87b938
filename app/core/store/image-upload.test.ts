import { beforeEach, expect, it, vi } from 'vitest'
import { registerOpeners } from '../popups/openers'
import { UPLOAD_STATUS } from './image-upload'
import { store } from './index'

const { ossUpload, editResourceImg } = vi.hoisted(() => ({ ossUpload: vi.fn(), editResourceImg: vi.fn() }))
vi.mock('../utils/upload', async (original) => ({ ...(await original<object>()), ossUpload }))
vi.mock('../api', async (original) => ({ ...(await original<object>()), editResourceImg }))

const popupUploading = vi.fn(async () => {})
registerOpeners({ popupUploading })

const picked = (...names: string[]) =>
  names.map((name) => ({ id: name, file: new File([], `${name}.png`), islandId: 7 }))
const items = () => store.state.imageUpload.fileList

/** Answers the upload that is under way. */
let answer: (url: string | Error) => Promise<void>
beforeEach(() => {
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  vi.spyOn(console, 'log').mockImplementation(() => {})
  store.commit('END_UPLOAD')
  popupUploading.mockClear()
  editResourceImg.mockReset().mockResolvedValue(undefined)
  ossUpload.mockReset().mockImplementation(
    () =>
      new Promise((resolve, reject) => {
        answer = async (url) => {
          if (url instanceof Error) reject(url)
          else resolve(url)
          await new Promise((done) => setTimeout(done))
        }
      }),
  )
})
const uploads = () => ossUpload.mock.calls.map(([file]) => file.name)

it('uploads one picture after the other, and what fails holds up nothing', async () => {
  void store.dispatch('START_UPLOAD', picked('a', 'b', 'c'))
  await vi.waitFor(() => expect(uploads()).toEqual(['a.png']))
  editResourceImg.mockRejectedValueOnce(new Error('图片已存在'))
  await answer('https://pic/a')
  expect(uploads()).toEqual(['a.png', 'b.png'])
  await answer(new Error('大小超过20M'))
  await answer('https://pic/c')

  const { success, fail } = UPLOAD_STATUS
  expect(items().map(({ status, url, errMsg }) => [status, url, errMsg])).toEqual([
    [fail, '', '图片已存在'],
    [fail, '', '大小超过20M'],
    [success, 'https://pic/c', ''],
  ])
  expect(editResourceImg).toHaveBeenLastCalledWith({
    fileName: 'c.png',
    fileUrl: 'https://pic/c',
    islandId: 7,
  })
})

it('a later selection goes before an earlier one, in the same popup', () => {
  store.commit('PUSH_FILES', picked('a', 'b'))
  store.commit('PUSH_FILES', picked('c', 'd'))
  expect(items().map(({ id }) => id)).toEqual(['c', 'd', 'a', 'b'])
  expect(popupUploading).toHaveBeenCalledOnce()
})

it('nothing more is uploaded once the popup is closed', async () => {
  void store.dispatch('START_UPLOAD', picked('a', 'b'))
  await vi.waitFor(() => expect(uploads()).toEqual(['a.png']))
  store.commit('END_UPLOAD')
  await answer('https://pic/a')
  expect([uploads(), items()]).toEqual([['a.png'], []])
})
