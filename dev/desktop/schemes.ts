import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { text } from 'node:stream/consumers'

type SchemeHandler = (request: Request) => Response | Promise<Response>

/**
 * Private schemes are served on the loopback address as `http://<scheme>.localhost`: Chromium counts that as a
 * secure context, and the origin, with the local storage behind it, is the same whatever port is free.
 */
const schemes = new Map<string, SchemeHandler | undefined>()

/** Answers to synchronous messages, by a path that only the asking window's preload script knows. */
export const syncAnswers = new Map<string, (question: string) => string | Promise<string>>()

export const protocol = {
  registerSchemesAsPrivileged: (added: { scheme: string }[]) =>
    added.forEach(({ scheme }) => schemes.set(scheme, undefined)),
  handle: (scheme: string, handler: SchemeHandler) => void schemes.set(scheme, handler),
}

export function toLoopback(address: string): string {
  const { protocol: scheme, pathname, search, hash } = new URL(address)
  const name = scheme.slice(0, -1)
  return schemes.has(name) ? `http://${name}.localhost${pathname}${search}${hash}` : address
}

export const fromLoopback = (address: string) =>
  address.replace(/^http:\/\/(\w+)\.localhost(?=\/)/, (found, scheme: string) =>
    schemes.has(scheme) ? `${scheme}://.` : found,
  )

const server = createServer(async (request, reply) => {
  const answer = syncAnswers.get(request.url!)
  if (answer) {
    // The page may come from a development server.
    reply.setHeader('access-control-allow-origin', '*')
    return reply.end(await answer(await text(request)))
  }

  const scheme = request.headers.host?.replace(/\.localhost$/, '') ?? ''
  const response = await schemes.get(scheme)?.(new Request(`${scheme}://.${request.url}`))
  if (!response) return reply.writeHead(404).end()
  reply.writeHead(response.status, Object.fromEntries(response.headers))
  reply.end(Buffer.from(await response.arrayBuffer()))
})

/** Begins to serve the schemes, and gives the rule by which Chromium finds them. */
export async function serveSchemes(): Promise<string> {
  await new Promise<void>((listening) => server.listen(0, '127.0.0.1', listening))
  return `MAP *.localhost:80 127.0.0.1:${(server.address() as AddressInfo).port}`
}
