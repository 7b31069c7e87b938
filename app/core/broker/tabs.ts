import type { MqttClient } from 'mqtt'
import { Emitter } from '../emitter'
import { createUUID } from '../utils/ids'

// The broker knows a user's browser by one name, and lets only one connection have it. So the tabs in which a user is
// signed in share one: a tab holds it and passes on what it hears, and when that tab closes, the next one takes over.

type Subscribed = (error?: Error | null, grants?: unknown, answer?: { granted: unknown[] }) => void

interface ClientEvents {
  connect: []
  close: []
  error: [error: Error]
  message: [topic: string, payload: Uint8Array]
}

/** What the connection needs of a client. */
export interface BrokerClient {
  readonly connected: boolean
  subscribe(names: string[], options: { qos: 0 }, done: Subscribed): unknown
  unsubscribe(name: string): unknown
  end(force: boolean): unknown
  on<K extends keyof ClientEvents>(event: K, hear: (...values: ClientEvents[K]) => void): unknown
}

/** What tabs tell each other; `tab` is the one that asks or is answered. */
type Word =
  | { kind: 'connected'; tab?: string }
  | { kind: 'lost' }
  | { kind: 'item'; topic: string; payload: Uint8Array }
  | { kind: 'hello' | 'bye'; tab: string }
  | { kind: 'subscribe'; tab: string; ask: number; names: string[] }
  | { kind: 'subscribed'; tab: string; ask: number; granted?: unknown[] }
  | { kind: 'unsubscribe'; tab: string; name: string }

const ME = createUUID()
const nameFor = (uid: number) => `kivo-broker-${uid}`

function openChannel(uid: number, hear: (word: Word) => void) {
  const channel = new BroadcastChannel(nameFor(uid))
  let isOpen = true
  channel.onmessage = ({ data }: MessageEvent<Word>) => hear(data)
  return {
    tell: (word: Word) => isOpen && channel.postMessage(word),
    close() {
      isOpen = false
      channel.close()
    },
  }
}

let turn: { uid: number; isHeld: boolean; end: () => void } | undefined

/** Whether the user's connection is this tab's. */
export const holdsConnection = (uid: number) => turn?.uid === uid && turn.isHeld

/** Runs `start` once the user's connection is this tab's: at once, or when the tabs before it have gone. */
export function awaitTurn(uid: number, start: () => void): void {
  if (turn?.uid === uid) return
  leaveTurn()
  const waiting = new AbortController()
  let release = () => {}
  const released = new Promise<void>((done) => (release = done))
  const own = {
    uid,
    isHeld: false,
    end() {
      waiting.abort()
      release()
    },
  }
  turn = own
  const hold = () => {
    if (turn === own) {
      own.isHeld = true
      start()
    }
    return released
  }
  navigator.locks.request(nameFor(uid), { signal: waiting.signal }, hold).catch((error: Error) => {
    // An aborted wait ends here, too. `SecurityError`: tabs share nothing, so each connects.
    if (error.name === 'SecurityError') void hold()
  })
}

/** Lets another tab have the connection. */
export function leaveTurn(): void {
  turn?.end()
  turn = undefined
}

/** Lets the other tabs hear what this one's client hears, and subscribe through it. */
export function serveTabs(uid: number, client: MqttClient): BrokerClient {
  /** The tabs that want each topic. */
  const wanted = new Map<string, Set<string>>()

  function subscribe(tab: string, names: string[], done: Subscribed) {
    for (const name of names) wanted.set(name, (wanted.get(name) ?? new Set()).add(tab))
    client.subscribe(names, { qos: 0 }, done as never)
  }
  function unsubscribe(tab: string, name: string) {
    const tabs = wanted.get(name)
    tabs?.delete(tab)
    if (tabs?.size) return
    wanted.delete(name)
    client.unsubscribe(name)
  }
  const { tell, close } = openChannel(uid, (word) => {
    if (word.kind === 'hello')
      tell(client.connected ? { kind: 'connected', tab: word.tab } : { kind: 'lost' })
    else if (word.kind === 'unsubscribe') unsubscribe(word.tab, word.name)
    else if (word.kind === 'bye') for (const name of wanted.keys()) unsubscribe(word.tab, name)
    else if (word.kind === 'subscribe') {
      const { tab, ask, names } = word
      subscribe(tab, names, (_error, _grants, answer) =>
        tell({ kind: 'subscribed', tab, ask, granted: answer?.granted }),
      )
    }
  })
  client.on('connect', () => tell({ kind: 'connected' }))
  client.on('close', () => tell({ kind: 'lost' }))
  client.on('message', (topic, payload) => tell({ kind: 'item', topic, payload }))

  return {
    get connected() {
      return client.connected
    },
    subscribe: (names, _options, done) => subscribe(ME, names, done),
    unsubscribe: (name) => unsubscribe(ME, name),
    end(force) {
      tell({ kind: 'lost' })
      close()
      client.end(force)
    },
    on: (event, hear) => client.on(event, hear as never),
  }
}

/** A client that hears and subscribes through the tab that has the connection. */
export function followTab(uid: number): BrokerClient {
  const events = new Emitter<ClientEvents>()
  const answers: Subscribed[] = []
  let connected = false

  function lose() {
    if (!connected) return
    connected = false
    events.$emit('close')
  }
  const { tell, close } = openChannel(uid, (word) => {
    if ('tab' in word && word.tab !== undefined && word.tab !== ME) return
    if (word.kind === 'item') events.$emit('message', word.topic, word.payload)
    else if (word.kind === 'lost') lose()
    else if (word.kind === 'connected') {
      // A tab that crashed never said `lost`: another one may have taken over from it.
      lose()
      connected = true
      events.$emit('connect')
    } else if (word.kind === 'subscribed') {
      const { ask, granted } = word
      answers[ask]?.(granted ? null : new Error('no answer of the broker'), [], granted && { granted })
    }
  })
  tell({ kind: 'hello', tab: ME })

  return {
    get connected() {
      return connected
    },
    subscribe: (names, _options, done) =>
      tell({ kind: 'subscribe', tab: ME, ask: answers.push(done) - 1, names }),
    unsubscribe: (name) => tell({ kind: 'unsubscribe', tab: ME, name }),
    end() {
      connected = false
      tell({ kind: 'bye', tab: ME })
      close()
    },
    on: (event, hear) => events.$on(event, hear),
  }
}
