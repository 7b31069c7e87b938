import type { IncomingMessage } from 'node:http'
import type { Duplex } from 'node:stream'
import { WebSocketServer, type WebSocket } from 'ws'
import { PERMISSION } from './codes'
import { mayIn } from './permissions'
import type { Channel, Island, Message } from './types'
import type { World } from './world'

export type ImFeed = ReturnType<typeof createImFeed>

/** The feed behind the instant-messaging client: it tells members which channels have something new. */
export function createImFeed(world: () => World) {
  const sockets = new WebSocketServer({ noServer: true })
  const users = new Map<WebSocket, number>()

  return {
    accept(request: IncomingMessage, socket: Duplex, head: Buffer) {
      const { searchParams } = new URL(request.url ?? '/', 'http://service')
      const user = world().accountByToken(searchParams.get('token') ?? '')
      if (!user) return socket.destroy()
      sockets.handleUpgrade(request, socket, head, (webSocket) => {
        users.set(webSocket, user.uid)
        webSocket.on('close', () => users.delete(webSocket))
      })
    },
    redDot(island: Island, channel: Channel, { ids, createTime, uid }: Message) {
      const dot = JSON.stringify({
        islandId: String(island.id),
        channelId: String(channel.id),
        messageId: ids,
        createTime,
        sender: String(uid),
        action: 1,
      })
      for (const [webSocket, reader] of users) {
        const isReader = island.members.has(reader) && mayIn(island, channel, reader, PERMISSION.VIEW_CHANNEL)
        if (isReader) webSocket.send(dot)
      }
    },
    close() {
      for (const webSocket of users.keys()) webSocket.terminate()
      sockets.close()
    },
  }
}
