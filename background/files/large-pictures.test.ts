import { createServer, type ServerResponse } from 'node:http'
import type { AddressInfo } from 'node:net'
import { afterAll, beforeAll, expect, it } from 'vitest'
import { isTooLarge } from './large-pictures'

/** How a picture of this size begins. */
function png(side: number): Buffer {
  const head = Buffer.from('89504e470d0a1a0a0000000d49484452', 'hex')
  const sides = Buffer.alloc(8)
  sides.writeUInt32BE(side, 0)
  sides.writeUInt32BE(side, 4)
  return Buffer.concat([head, sides])
}

const bytes = (...parts: (string | number | number[] | Buffer)[]) =>
  Buffer.concat(
    parts.map((part) =>
      typeof part === 'number' ? Buffer.alloc(part) : Buffer.from(part as string, 'latin1'),
    ),
  )
/** A number in 16 bits, the small half first. */
const low = (value: number) => [value & 255, value >> 8]
const high = (value: number) => low(value).reverse()
const box = (name: string, ...parts: Parameters<typeof bytes>) => {
  const content = bytes(...parts)
  return bytes([0, 0, ...high(content.length + 8)], name, content)
}

/** Pictures of 9000 points a side that don't say so at once. */
const LARGE = {
  webp: bytes(
    'RIFF',
    [0, 0, 9, 0],
    'WEBPVP8 ',
    [0, 0, 8, 0, 0, 0, 0, 0x9d, 1, 0x2a],
    low(9000),
    low(9000),
    5e5,
  ),
  jpeg: bytes(
    [0xff, 0xd8],
    ...Array.from({ length: 3 }, () => bytes([0xff, 0xfe, ...high(60_002)], 60_000)),
    [0xff, 0xc0, ...high(11), 8, ...high(9000), ...high(9000), 1, 0, 0, 0],
  ),
  gif: bytes(
    'GIF89a',
    [...low(9), ...low(9), 0x80, 0, 0, 1, 2, 3, 4, 5, 6, 0x21, 0xfe, 2, 7, 7, 1, 7, 0],
    [0x2c, 0, 0, 0, 0, ...low(9000), ...low(9000), 0],
  ),
  avif: bytes(
    box('ftyp', 'avif', 4, 'mif1'),
    box(
      'meta',
      4,
      box(
        'iprp',
        box(
          'ipco',
          ...[
            [9000, 9000],
            [20_000, 1],
          ].map(([width, height]) => box('ispe', 4, [0, 0, ...high(width!), 0, 0, ...high(height!)])),
        ),
      ),
    ),
  ),
}

const answers: Record<string, (reply: ServerResponse) => unknown> = {
  '/large': (reply) => reply.end(png(16_000)),
  // It never ends, and its first bytes are enough.
  '/large-and-slow': (reply) => reply.write(png(16_000)),
  ...Object.fromEntries(
    Object.entries(LARGE).map(([kind, picture]) => [`/large.${kind}`, (reply) => reply.end(picture)]),
  ),
  '/small': (reply) => reply.end(png(8000)),
  '/unknown': (reply) => reply.end('no picture'),
  '/silent': () => {},
}
const server = createServer(({ url }, reply) => answers[url!]!(reply))
beforeAll(() => new Promise<void>((ready) => void server.listen(0, '127.0.0.1', ready)))
afterAll(() => void server.close().closeAllConnections())

it.each([
  ['/large', true],
  ['/large-and-slow', true],
  ...Object.keys(LARGE).map((kind): [string, boolean] => [`/large.${kind}`, true]),
  ['/small', false],
  ['/unknown', false],
  ['/silent', false],
])('the picture at %s is too large: %s', async (path, expected) => {
  expect(await isTooLarge(`http://127.0.0.1:${(server.address() as AddressInfo).port}${path}`)).toBe(expected)
})
