import { once } from 'node:events'
import { createServer, type AddressInfo } from 'node:net'
import { afterEach, expect, it, vi } from 'vitest'
import { WebSocket } from 'ws'
import { OverlayFeedServer } from './overlay-feed-server'

const STREAMING_KIT = 'https://streamkit.example'
const hearer = {
  greeting: () => ({ cmd: 'AUTHENTICATION', args: { uid: 5 } }),
  onMessage: vi.fn<(message: object) => void>(),
  onClients: vi.fn<(areThere: boolean) => void>(),
  onEnd: vi.fn<() => void>(),
}

async function freePort(): Promise<number> {
  const server = createServer().listen(0, '127.0.0.1')
  await once(server, 'listening')
  const { port } = server.address() as AddressInfo
  await new Promise((closed) => server.close(closed))
  return port
}
const port = await freePort()
const feed = new OverlayFeedServer([STREAMING_KIT], hearer, port)
afterEach(() => {
  feed.stopServer()
  vi.clearAllMocks()
})

const connect = (origin?: string) => new WebSocket(`ws://127.0.0.1:${port}`, { origin })
const nextMessage = async (tool: WebSocket) => JSON.parse(String((await once(tool, 'message'))[0])) as unknown

it.each([
  ['a program', undefined, true],
  ["the streaming kit's page", STREAMING_KIT, true],
  ['another page', 'https://evil.example', false],
  ['a page without a name', 'null', false],
])('%s may listen: %s', async (_, origin, allowed) => {
  expect(await feed.startServer()).toBe(true)
  const outcome = await nextMessage(connect(origin)).catch(() => 'refused')
  expect(outcome).toEqual(allowed ? { cmd: 'AUTHENTICATION', args: { uid: 5 } } : 'refused')
})

it('passes changes on to every tool, and hears their questions but no nonsense', async () => {
  await feed.startServer()
  const tools = [connect(), connect()]
  await Promise.all(tools.map(nextMessage))
  const heard = tools.map(nextMessage)
  feed.sendMessage({ cmd: 'CLEAR_USER_LIST', args: { channelId: 7 } })
  expect(await Promise.all(heard)).toEqual(Array(2).fill({ cmd: 'CLEAR_USER_LIST', args: { channelId: 7 } }))

  for (const text of ['hello', 'null', '{"cmd":"ISLAND_LIST"}']) tools[0]!.send(text)
  await vi.waitFor(() => expect(hearer.onMessage.mock.calls).toEqual([[{ cmd: 'ISLAND_LIST' }]]))
  expect(tools[0]!.readyState).toBe(WebSocket.OPEN)
})

it('does not run while another program holds its port, and tries again at the next start', async () => {
  const other = createServer().listen(port, '127.0.0.1')
  await once(other, 'listening')
  expect(await feed.startServer()).toBe(false)
  expect(hearer.onEnd).toHaveBeenCalled()
  await new Promise((closed) => other.close(closed))
  expect(await feed.startServer()).toBe(true)
})
