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

const answers: Record<string, (reply: ServerResponse) => unknown> = {
  '/large': (reply) => reply.end(png(16_000)),
  // It never ends, and its first bytes are enough.
  '/large-and-slow': (reply) => reply.write(png(16_000)),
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
  ['/small', false],
  ['/unknown', false],
  ['/silent', false],
])('the picture at %s is too large: %s', async (path, expected) => {
  expect(await isTooLarge(`http://127.0.0.1:${(server.address() as AddressInfo).port}${path}`)).toBe(expected)
})
