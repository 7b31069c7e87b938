import { once } from 'node:events'
import { Readable } from 'node:stream'
import type { ReadableStream } from 'node:stream/web'
import { net, type ClientRequestConstructorOptions, type IncomingMessage } from 'electron'

/** The shell reads headers as UTF-8, while `Headers` takes bytes: those of a Chinese file name, say. */
const asBytes = (text: string) => Buffer.from(text).toString('latin1')

/**
 * Loads a file from the service, or one of the client's own. The shell's `fetch` raises an error in the face of the user
 * and never answers when a header holds more than Latin letters.
 */
export async function fetchFile(
  url: string,
  { signal, ...options }: ClientRequestConstructorOptions & { signal: AbortSignal },
): Promise<Response> {
  if (!url.startsWith('http')) return net.fetch(url, { signal })
  const request = net.request({ url, ...options })
  // What breaks off later is told to whoever reads the file.
  request.on('error', () => {})
  signal.addEventListener('abort', () => request.abort(), { once: true })
  const answer = once(request, 'response', { signal }) as Promise<[IncomingMessage]>
  request.end()
  const [message] = await answer

  const headers = Object.entries(message.headers).flatMap(([name, values]) =>
    [values].flat().map((value): [string, string] => [name, asBytes(value)]),
  )
  const body = Readable.toWeb(message as unknown as Readable) as ReadableStream<Uint8Array>
  return new Response(body as BodyInit, { status: message.statusCode, headers })
}
