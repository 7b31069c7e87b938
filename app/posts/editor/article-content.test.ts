import { expect, it } from 'vitest'
import { complaintAbout, readArticle } from './article-content'
import { schema, writeDetails } from './schema'
import { playerAddress } from './tools/video-address'

const { doc, paragraph, box_image, image, figcaption, box_iframe, iframe, mention, channel } = schema.nodes
const line = (text: string) => paragraph!.create(null, text ? schema.text(text) : [])
const picture = () => box_image!.create(null, [image!.create({ src: '/1.png' }), figcaption!.create()])
const video = (details = {}) => {
  const frame = iframe!.create({ src: '/', 'data-params': writeDetails(details) })
  return box_iframe!.create(null, [frame, figcaption!.create(null, schema.text('说明'))])
}
const pictures = (count: number) => Array.from({ length: count }, picture)

it.each([
  ['标'.repeat(30), [line('a')], undefined],
  ['标'.repeat(31), [line('a')], '标题最多30个汉字，60个字符'],
  ['a'.repeat(60), [line('a')], undefined],
  ['a'.repeat(61), [line('a')], '标题最多30个汉字，60个字符'],
  [' \n', [line('a')], '请输入标题'],
  ['a', [line(''), line('  ')], '请输入正文'],
  ['a', [line(''), picture()], undefined],
  ['a', [...pictures(100), video()], undefined],
  ['a', pictures(101), '发布失败，最多支持上传100张图片'],
  ['a', [line('字'.repeat(25_000))], undefined],
  ['a', [line('字'.repeat(25_000)), line('a')], '发布失败，最多上传50000个字符'],
])('checks an article (%#)', (title, blocks, complaint) => {
  expect(complaintAbout(title, doc!.create(null, blocks))).toBe(complaint)
})

it('lists what an article holds, in its order', () => {
  const names = [
    mention!.create({ id: '1,42', label: 'Kai ' }),
    schema.text(' '),
    channel!.create({ id: '7,9', label: '大厅 ' }),
  ]
  const details = { title: `"<a>" & 'b'`, ownerName: 'c', videoCoverUrl: 'https://a/2.png' }
  const { title, ownerName, videoCoverUrl: resourceUrl } = details
  const read = readArticle(
    doc!.create(null, [line('a'), picture(), paragraph!.create(null, names), video(details)]),
  )
  expect(read).toEqual({
    textContent: 'a@Kai  #大厅 ',
    media: [
      { resourceType: 1, resourceUrl: new URL('/1.png', location.href).href, width: 0, height: 0 },
      { resourceType: 6, resourceUrl, ownerName, title, viewerCount: undefined, width: 0, height: 0 },
    ],
    mentionTargets: [{ mentionTargetType: '1', mentionTargetId: '42' }],
    hashtags: [{ channelTargetType: '7', channelTargetId: '9' }],
  })
})

const player = (id: string) => `https://player.bilibili.com/player.html?bvid=${id}`
it.each([
  ['https://www.bilibili.com/video/BV1?p=2', undefined, player('BV1')],
  ['https://bilibili.com/video/BV1/', undefined, player('BV1')],
  ['https://b23.example/x', `//${player('BV2').slice(8)}`, player('BV2')],
  ['https://www.bilibili.com/read/1', undefined, undefined],
  ['https://bilibili.com.example/video/BV1', undefined, undefined],
  ['https://a.example', 'https://evil.example/player.html', undefined],
])('the player of %s', (page, iframeUrl, address) => {
  expect(playerAddress(page, iframeUrl ? { biliData: { iframeUrl } } : {})).toBe(address)
})
