/**
 * Code that runs inside the page. It is sent there as text, so each function may use nothing outside itself.
 */
type Call = (...values: unknown[]) => unknown

/**
 * Lets two script worlds of one document call each other's functions. Like the shell's context isolation it
 * copies plain values and replaces functions by stand-ins; nothing else passes. `offered` holds the functions
 * that the other world may call from the start, by their place in the list; the result calls the other's.
 */
export function joinWorlds(secret: string, here: string, there: string, offered: Call[]) {
  type Answer = { value?: unknown; error?: string }
  let answer: Answer = {}

  const isPlain = (value: unknown): value is Record<string, unknown> =>
    typeof value === 'object' && value !== null && Object.getPrototypeOf(value) === Object.prototype
  const convert = (value: unknown, leaf: Call): unknown => {
    if (Array.isArray(value)) return value.map((item) => convert(item, leaf))
    if (!isPlain(value) || '$function' in value) return leaf(value)
    return Object.fromEntries(Object.entries(value).map(([key, item]) => [key, convert(item, leaf)]))
  }
  const pack = (value: unknown) =>
    convert(value, (item) =>
      typeof item === 'function' ? { $function: offered.push(item as Call) - 1 } : item,
    )
  const unpack = (value: unknown) =>
    convert(value, (item) =>
      isPlain(item) ? (...values: unknown[]) => callOther(item.$function as number, ...values) : item,
    )
  const post = (detail: unknown) => dispatchEvent(new CustomEvent(secret + there, { detail }))

  function callOther(id: number, ...values: unknown[]): unknown {
    post({ id, values: pack(values) })
    if (answer.error !== undefined) throw new Error(answer.error)
    return unpack(answer.value)
  }

  addEventListener(secret + here, (event) => {
    const message = (event as CustomEvent<Answer & { id?: number; values?: unknown[] }>).detail
    if (message.id === undefined) return void (answer = message)
    try {
      const values = unpack(message.values) as unknown[]
      post({ value: pack(offered[message.id](...values)) })
    } catch (error) {
      post({ error: error instanceof Error ? error.message : String(error) })
    }
  })
  return callOther
}

/** What a preload script gets from `require('electron')`. */
export function preloadModule(expose: Call, bindingName: string, syncPath: string) {
  const listeners = new Map<string, Set<Call>>()
  const waiting = new Map<number, { resolve: Call; reject: Call }>()
  const world = globalThis as unknown as Record<string, Call>
  const post = world[bindingName]
  let questions = 0

  const revive = (_key: string, value: unknown) =>
    value && typeof value === 'object' && '$bytes' in value
      ? Uint8Array.from(atob(value.$bytes as string), (letter) => letter.charCodeAt(0))
      : value

  world.kivoDeliver = (message) => {
    const { channel, values, question, error } = JSON.parse(message as string, revive) as {
      channel: string
      values: unknown[]
      question?: number
      error?: string
    }
    if (question === undefined) {
      listeners.get(channel)?.forEach((listener) => listener({}, ...values))
      return
    }
    const { resolve, reject } = waiting.get(question)!
    waiting.delete(question)
    if (error === undefined) resolve(values[0])
    else reject(new Error(error))
  }

  const ipcRenderer = {
    send: (channel: string, ...values: unknown[]) => void post(JSON.stringify({ channel, values })),
    sendSync(channel: string, ...values: unknown[]) {
      const request = new XMLHttpRequest()
      request.open('POST', syncPath, false)
      request.send(JSON.stringify({ channel, values }))
      return (JSON.parse(request.responseText, revive) as unknown[])[0]
    },
    invoke: (channel: string, ...values: unknown[]) =>
      new Promise((resolve, reject) => {
        waiting.set(++questions, { resolve, reject })
        post(JSON.stringify({ channel, values, question: questions }))
      }),
    on(channel: string, listener: Call) {
      listeners.set(channel, (listeners.get(channel) ?? new Set()).add(listener))
      return ipcRenderer
    },
    off(channel: string, listener: Call) {
      listeners.get(channel)?.delete(listener)
      return ipcRenderer
    },
  }
  return {
    ipcRenderer,
    contextBridge: { exposeInMainWorld: (name: string, api: unknown) => expose(0, name, api) },
  }
}
