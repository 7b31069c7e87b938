import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { text } from 'node:stream/consumers'

type SchemeHandler = (request: Request) => Response | Promise<Response>

/**
 * Private schemes are served on the loopback address as `http://<scheme>.localhost`: Chromium counts that as a
 * secure context, and the origin, with the local storage behind it, is the same whatever port is free.
 */
const schemes = new Map<string, SchemeHandler | undefined>()

/** The answer to a request of a private scheme; nothing for other addresses. */
export const answerScheme = async (address: string) =>
  schemes.get(new URL(address).protocol.slice(0, -1))?.(new Request(address))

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

/** Where the script lies that runs first in every gadget page. */
export const GADGET_SCRIPT = '/gadget-script'
/** Where pages ask whether a frame may do something. */
export const FRAME_QUESTION = '/frame-question'

const server = createServer(async (request, reply) => {
  const answer = syncAnswers.get(request.url!)
  if (answer) {
    // The page may come from a development server.
    reply.setHeader('access-control-allow-origin', '*')
    return reply.end(await answer(await text(request)))
  }

  const scheme = request.headers.host?.replace(/\.localhost$/, '') ?? ''
  const response = await answerScheme(`${scheme}://.${request.url}`)
  if (!response) return reply.writeHead(404).end()
  reply.writeHead(response.status, Object.fromEntries(response.headers))
  const body = Buffer.from(await response.arrayBuffer())
  const isGadgetPage = response.ok && /^\/gadget\/[^/]+\.html/.test(request.url!)
  reply.end(
    isGadgetPage ? String(body).replace('<head>', `$&<script src="${GADGET_SCRIPT}"></script>`) : body,
  )
})

/** Begins to serve the schemes, and gives where that is. */
export async function serveSchemes(): Promise<string> {
  await new Promise<void>((listening) => server.listen(0, '127.0.0.1', listening))
  return `127.0.0.1:${(server.address() as AddressInfo).port}`
}
