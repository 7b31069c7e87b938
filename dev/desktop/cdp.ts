import { EventEmitter } from 'node:events'
import type { Readable, Writable } from 'node:stream'
import type { CDPSession } from 'playwright-core'

/** One conversation in Chromium's own protocol, typed as the browser tests know it. */
export type Session = Pick<CDPSession, 'send' | 'on'>

interface Message {
  id?: number
  sessionId?: string
  method?: string
  params?: unknown
  result?: unknown
  error?: { message: string }
}

/**
 * Talks to Chromium over its debugging pipe. The first conversation is with the browser itself; `sessionFor` begins
 * one with a page.
 */
export function connect(output: Writable, input: Readable) {
  const sessions = new Map<string | undefined, EventEmitter>()
  const waiting = new Map<number, (message: Message) => void>()
  let lastId = 0

  function session(sessionId?: string): Session {
    const send = (method: string, params?: unknown) =>
      new Promise((resolve, reject) => {
        const id = ++lastId
        waiting.set(id, ({ result, error }) =>
          error ? reject(new Error(`${method}: ${error.message}`)) : resolve(result),
        )
        output.write(`${JSON.stringify({ id, sessionId, method, params })}\0`)
      })
    const emitter = Object.assign(new EventEmitter(), { send })
    sessions.set(sessionId, emitter)
    return emitter as unknown as Session
  }

  function receive(message: Message): void {
    const { id, sessionId, method, params } = message
    if (id === undefined) return void sessions.get(sessionId)?.emit(method!, params)
    waiting.get(id)?.(message)
    waiting.delete(id)
  }

  let started = ''
  input.setEncoding('utf8').on('data', (text: string) => {
    const [first, ...rest] = text.split('\0')
    started += first
    for (const next of rest) {
      receive(JSON.parse(started) as Message)
      started = next
    }
  })
  input.on('close', () => {
    for (const settle of waiting.values()) settle({ error: { message: 'Chromium has ended' } })
    waiting.clear()
  })
  // Writing to a Chromium that has just ended is no fault.
  output.on('error', () => {})

  const browser = session()
  return {
    browser,
    async sessionFor(targetId: string): Promise<Session> {
      const { sessionId } = await browser.send('Target.attachToTarget', { targetId, flatten: true })
      return session(sessionId)
    },
  }
}
