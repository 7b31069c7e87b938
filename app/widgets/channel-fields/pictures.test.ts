import { expect, it, vi } from 'vitest'
import * as files from '@/core/utils/files'
import * as upload from '@/core/utils/upload'
import { usePicture } from './pictures'

it('of several pictures the one that was chosen last counts, and nothing goes out before it is there', async () => {
  let choose = (_file: File) => {}
  vi.spyOn(files, 'inputFileSelect').mockImplementation((_options, take) => {
    choose = (file) => void take({ target: { files: [file] } } as never)
  })
  const stored: ((url: string) => void)[] = []
  vi.spyOn(upload, 'ossUpload').mockImplementation(() => new Promise((done) => stored.push(done)))

  const take = vi.fn()
  const picture = usePicture(take, 512)
  picture.choose()
  choose(new File([], 'first.gif', { type: 'image/gif' }))
  choose(new File([], 'last.gif', { type: 'image/gif' }))
  stored[1]!('last')
  await vi.waitFor(() => expect(take).toHaveBeenCalledWith('last'))
  expect(picture.isComing()).toBe(true)
  stored[0]!('first')
  await vi.waitFor(() => expect(picture.isComing()).toBe(false))
  expect(take).toHaveBeenCalledOnce()
})
