import type { IncomingMessage } from 'node:http'
import { WebSocketServer, type WebSocket } from 'ws'
import { log } from '../logs'

/** Streaming tools know this address. */
const HOST = '127.0.0.1'
const PORT = 6450
const PING_PERIOD = 30_000
const LARGEST_MESSAGE = 64 * 1024

export interface FeedMessage {
  cmd: string
  args?: object
}

interface FeedHearer {
  /** What a newly connected tool is told first. */
  greeting(): FeedMessage
  onMessage(message: { cmd?: unknown; args?: Record<string, unknown> }): void
  /** Told when a tool has connected and at every ping. */
  onClients(areThere: boolean): void
  onEnd(): void
}

/** A page in a browser always tells where it comes from; other programs never do. */
const maySee = (allowedOrigins: readonly string[], { headers: { origin } }: IncomingMessage) =>
  origin === undefined || allowedOrigins.includes(origin)

/** The feed from which streaming tools on this machine learn who is in the user's voice channel. */
export class OverlayFeedServer {
  #server?: WebSocketServer
  #pingTimer?: NodeJS.Timeout

  constructor(
    private readonly allowedOrigins: readonly string[],
    private readonly hearer: FeedHearer,
    private readonly port = PORT,
  ) {}

  /** Settles with whether the feed runs; a port that another program holds keeps it from running. */
  startServer(): Promise<boolean> {
    if (this.#server) return Promise.resolve(true)
    const server = new WebSocketServer({
      host: HOST,
      port: this.port,
      maxPayload: LARGEST_MESSAGE,
      verifyClient: ({ req }: { req: IncomingMessage }) => maySee(this.allowedOrigins, req),
    })
    this.#server = server
    server.on('connection', (client) => this.#greet(client))
    return new Promise((resolve) => {
      server.once('listening', () => {
        this.#pingTimer = setInterval(() => this.#ping(), PING_PERIOD)
        resolve(true)
      })
      server.on('error', (error) => {
        log.error('startServer error', error)
        this.#forget(server)
        resolve(false)
      })
      server.once('close', () => this.#forget(server))
    })
  }

  stopServer(): void {
    const server = this.#server
    if (!server) return
    this.#forget(server)
    server.close()
    for (const client of server.clients) client.terminate()
  }

  sendMessage(message: FeedMessage): void {
    const text = JSON.stringify(message)
    for (const client of this.#server?.clients ?? []) client.send(text)
  }

  #forget(server: WebSocketServer): void {
    if (this.#server !== server) return
    clearInterval(this.#pingTimer)
    this.#server = undefined
    this.hearer.onEnd()
  }

  readonly #alive = new WeakSet<WebSocket>()

  #greet(client: WebSocket): void {
    this.hearer.onClients(true)
    this.#alive.add(client)
    client.on('pong', () => this.#alive.add(client))
    client.on('error', () => client.terminate())
    client.on('message', (data) => {
      try {
        const message: unknown = JSON.parse(String(data))
        if (typeof message === 'object' && message !== null) this.hearer.onMessage(message)
      } catch {
        // Not one of the feed's messages.
      }
    })
    client.send(JSON.stringify(this.hearer.greeting()))
  }

  /** Lets go of the tools that haven't answered the last ping. */
  #ping(): void {
    const clients = this.#server?.clients ?? new Set<WebSocket>()
    for (const client of clients) {
      if (!this.#alive.delete(client)) client.terminate()
      else client.ping()
    }
    this.hearer.onClients(clients.size > 0)
  }
}
