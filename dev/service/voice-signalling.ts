import { createHmac, randomBytes, timingSafeEqual } from 'node:crypto'
import type { IncomingMessage } from 'node:http'
import type { Duplex } from 'node:stream'
import { WebSocketServer, type WebSocket } from 'ws'
import { defaultServiceSettings } from '../../contract/service-settings'

/** What one client tells another to connect with it, and whether its microphone is muted. */
export type SignalToPeer =
  | { candidate: RTCIceCandidateInit }
  | { description: RTCSessionDescriptionInit; muted: boolean }
  | { muted: boolean }

interface Member {
  /** Numbers the connection: the same user may leave and come back. */
  id: number
  uid: number
  /** The microphone is sent. */
  speaks?: boolean
}

export type SignalFromService =
  { members: Member[] } | { from: Member; signal: SignalToPeer } | { left: number }

/** The two services by the application with which clients come. */
const SERVICES: Record<string, string> = {
  [defaultServiceSettings.agoraAppId]: 'agora',
  [defaultServiceSettings.trtcSdkAppId]: 'trtc',
}

const secret = randomBytes(16)

/** Lets this user into a voice service's channel of this name. */
export const voiceToken = (channelName: string, uid: number) =>
  createHmac('sha256', secret).update(`${channelName} ${uid}`).digest('hex')

function isTokenGood(token: string, channelName: string, uid: number): boolean {
  const [given, right] = [token, voiceToken(channelName, uid)].map((text) => Buffer.from(text))
  return given!.length === right!.length && timingSafeEqual(given!, right!)
}

/** The voice services' own part: they introduce those who are in the same channel to each other. */
export function createVoiceSignalling() {
  const sockets = new WebSocketServer({ noServer: true })
  const rooms = new Map<string, Map<WebSocket, Member>>()
  let lastId = 0

  function enter(socket: WebSocket, roomName: string, uid: number) {
    const room = rooms.get(roomName) ?? new Map<WebSocket, Member>()
    rooms.set(roomName, room)
    const member: Member = { id: ++lastId, uid }
    const send = (to: WebSocket, message: SignalFromService) => to.send(JSON.stringify(message))

    // A user is in a channel once: the newer connection takes the place of the older one.
    for (const [other, { uid: otherUid }] of room) if (otherUid === uid) other.terminate()
    const others = [...room].filter(([, other]) => other.uid !== uid)
    send(socket, { members: others.map(([, other]) => other) })
    room.set(socket, member)

    socket.on('message', (data) => {
      const { to, signal } = JSON.parse(String(data)) as { to: number; signal: SignalToPeer }
      if ('muted' in signal) member.speaks = !signal.muted
      const receiver = [...room].find(([, { id }]) => id === to)
      if (receiver) send(receiver[0], { from: member, signal })
    })
    socket.on('close', () => {
      room.delete(socket)
      for (const other of room.keys()) send(other, { left: member.id })
      if (room.size === 0) rooms.delete(roomName)
    })
  }

  return {
    accept(request: IncomingMessage, socket: Duplex, head: Buffer) {
      const { searchParams } = new URL(request.url ?? '/', 'http://service')
      const [appId, token, channelName] = ['appId', 'token', 'channelName'].map(
        (name) => searchParams.get(name) ?? '',
      )
      const uid = Number(searchParams.get('uid'))
      const service = SERVICES[appId!]
      const isWelcome = service && isTokenGood(token!, channelName!, uid)
      if (!isWelcome) return void socket.end('HTTP/1.1 403 Forbidden\r\n\r\n')
      const roomName = `${service}/${channelName}`
      sockets.handleUpgrade(request, socket, head, (webSocket) => enter(webSocket, roomName, uid))
    },
    /** Who is connected in each channel of a service, such as `trtc/vc_5`. */
    rooms: () =>
      Object.fromEntries(
        Array.from(rooms, ([name, room]) => [name, Array.from(room.values(), ({ uid }) => uid)]),
      ),
    /** Whose microphone others are sent. */
    speakers: () =>
      [...rooms.values()].flatMap((room) =>
        [...room.values()].flatMap(({ uid, speaks }) => (speaks ? uid : [])),
      ),
    close() {
      for (const socket of sockets.clients) socket.terminate()
      sockets.close()
    },
  }
}
