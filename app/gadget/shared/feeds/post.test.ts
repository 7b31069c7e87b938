import { expect, it } from 'vitest'
import { settings } from '@/core/constants'
import type { FeedPost } from '../../runtime/api'
import { coversOf, exchangeOf, foldedText, isLong, picturesOf, shareOf, videoOf } from './post'

const post = (fields: Partial<FeedPost>): FeedPost => ({
  id: 1,
  uid: 2,
  islandId: 3,
  nickName: '小满',
  avatarUrl: 'https://a.example/me.png',
  createTime: 0,
  type: 1,
  content: '',
  ...fields,
})
const own = `${settings.objectStorageHost}/a.png`

it('folds what is longer than 200 characters, and cuts none in two', () => {
  expect(isLong(post({ content: 'a'.repeat(200) }))).toBe(false)
  expect(foldedText(post({ content: 'a'.repeat(201) }))).toBe('a'.repeat(200))
  expect(foldedText(post({ content: `${'a'.repeat(199)}🌟` }))).toBe('a'.repeat(199))
  expect(isLong(post({ content: '\n'.repeat(20) }))).toBe(true)
})

it.each([
  ['["","https://a.example/1.png",null]', ['https://a.example/1.png']],
  ['', []],
  [null, []],
  ['{broken', []],
  ['{"a":1}', []],
])('finds the pictures in %s', (imageUrls, pictures) => expect(picturesOf({ imageUrls })).toEqual(pictures))

it('has the storage cut the covers of its own pictures, by how many there are', () => {
  const process = (size: string) => `${own}?x-oss-process=image/resize,${size}`
  expect(coversOf([own])).toEqual([process('m_lfit,h_400,w_686')])
  expect(coversOf([`${own}?x-oss-process=image/old`, 'https://a.example/1.png'])).toEqual([
    process('m_fill,h_200,w_200'),
    'https://a.example/1.png',
  ])
})

it.each([
  [{ type: 1, resourceUrl: 'v.mp4' }, undefined],
  [
    { type: 3, resourceUrl: 'v.mp4', coverUrl: 'c.png' },
    { url: 'v.mp4', cover: 'c.png' },
  ],
  [
    { type: 3, resourceUrl: 'v.mp4', imageUrls: '["p.png"]' },
    { url: 'v.mp4', cover: 'p.png' },
  ],
])('plays the video of %j', (fields, video) => expect(videoOf(post(fields))).toEqual(video))

it('knows what an exchange post is about', () => {
  expect(exchangeOf(post({ type: 6 }))).toMatchObject({ name: '里程家具', type: 11 })
  expect(exchangeOf(post({ type: 10 }))).toBeUndefined()
})

it.each([
  [{}, '一条来自动物拾贝湾的动态', 'https://a.example/me.png'],
  [{ content: '早', imageUrls: '["1.png","2.png"]' }, '早', '1.png'],
  [{ content: '早', type: 3, coverUrl: 'c.png', imageUrls: '["1.png"]' }, '早', 'c.png'],
  [
    { content: '来', animalCrossingStockPrice: { price: 587 } },
    '小满发布了一个菜价：587，赶快来排队吧！',
    'https://a.example/me.png',
  ],
])('shares %j', (fields, title, imageUrl) => expect(shareOf(post(fields))).toEqual({ title, imageUrl }))
