/**
 * Code that runs inside the page. It is sent there as text, so each function may use nothing outside itself.
 */
type Call = (...values: unknown[]) => unknown

/**
 * Lets two script worlds of one document call each other's functions. Like the shell's context isolation it
 * copies plain values and replaces functions by stand-ins; nothing else passes, a reactive object least of all.
 * `offered` holds the functions that the other world may call from the start, by their place in the list; the result
 * calls the other's.
 */
export function joinWorlds(secret: string, here: string, there: string, offered: Call[]) {
  type Answer = { value?: unknown; error?: string }
  type Message = Answer & { id?: number; values?: unknown[]; dropped?: number }
  let answer: Answer = {}
  // When a window has gone on to its next page, what the former one lets go would arrive there as well.
  const channel = `${secret}${performance.timeOrigin} `

  const isPlain = (value: unknown): value is Record<string, unknown> =>
    typeof value === 'object' && value !== null && Object.getPrototypeOf(value) === Object.prototype
  const convert = (value: unknown, leaf: Call): unknown => {
    if (Array.isArray(value)) return value.map((item) => convert(item, leaf))
    if (!isPlain(value) || '$function' in value) return leaf(value)
    return Object.fromEntries(Object.entries(value).map(([key, item]) => [key, convert(item, leaf)]))
  }
  const holdsFunctions = (value: unknown): boolean =>
    typeof value === 'function' ||
    ((Array.isArray(value) || isPlain(value)) && Object.values(value).some(holdsFunctions))
  /** Throws for what can't be copied. */
  function check(value: unknown): void {
    if (!holdsFunctions(value)) structuredClone(value)
    else if (typeof value === 'object') Object.values(value!).forEach(check)
  }
  const pack = (value: unknown) => {
    check(value)
    return convert(value, (item) =>
      typeof item === 'function' ? { $function: offered.push(item as Call) - 1 } : item,
    )
  }
  const post = (detail: unknown) => dispatchEvent(new CustomEvent(channel + there, { detail }))
  // A function, and all that it holds, may go once nobody here can call it any more.
  const standIns = new FinalizationRegistry((dropped: number) => post({ dropped }))
  function standInFor(id: number): Call {
    const standIn: Call = (...values) => callOther(id, ...values)
    standIns.register(standIn, id)
    return standIn
  }
  const unpack = (value: unknown) =>
    convert(value, (item) => (isPlain(item) ? standInFor(item.$function as number) : item))

  function callOther(id: number, ...values: unknown[]): unknown {
    post({ id, values: pack(values) })
    if (answer.error !== undefined) throw new Error(answer.error)
    return unpack(answer.value)
  }

  addEventListener(channel + here, (event) => {
    const message = (event as CustomEvent<Message>).detail
    if (message.dropped !== undefined) return void delete offered[message.dropped]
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

/**
 * A guest page is a frame here, kept from the rest by a sandbox and not by a process and a session of its own. The site
 * `tools` of the seeded world lies at `toolsAddress`. A frame tells nobody that its page can't be reached, so the host
 * looks at `checkAddress`.
 */
export function showGuestsInFrames(checkAddress: string, tools: string, toolsAddress: string): void {
  type Create = (this: Document, name: string, options?: ElementCreationOptions) => HTMLElement
  const create = Document.prototype.createElement as Create
  const createWithGuests: Create = function (name, options) {
    if (name !== 'webview') return create.call(this, name, options)
    const frame = create.call(this, 'iframe') as HTMLIFrameElement
    frame.sandbox.value = 'allow-scripts allow-same-origin allow-forms allow-popups'
    Object.defineProperty(frame, 'src', {
      get: () => frame.getAttribute('src') ?? '',
      set(address: string) {
        frame.setAttribute('src', address.replace(tools, toolsAddress))
      },
    })
    frame.addEventListener('load', async () => {
      const DISCONNECTED = '-106'
      const check = fetch(checkAddress, { method: 'POST', body: frame.src })
      const code = await check.then((reply) => reply.text()).catch(() => DISCONNECTED)
      const failure = { errorCode: Number(code), isMainFrame: true }
      if (failure.errorCode) frame.dispatchEvent(Object.assign(new Event('did-fail-load'), failure))
    })
    return frame
  }
  Object.assign(Document.prototype, { createElement: createWithGuests })
}

/** Chromium lets a gadget page copy when the page around it may, while the shell asks the host for each frame. */
export function askBeforeCopying(askAddress: string): void {
  const { clipboard } = navigator
  for (const name of ['write', 'writeText'] as const) {
    const copy = clipboard[name].bind(clipboard) as (value: unknown) => Promise<void>
    const copyIfAllowed = async (value: unknown) => {
      const body = JSON.stringify(['clipboard-sanitized-write', location.href])
      const reply = await fetch(askAddress, { method: 'POST', body })
      if (!(await reply.text())) throw new DOMException('Write permission denied.', 'NotAllowedError')
      return copy(value)
    }
    Object.assign(clipboard, { [name]: copyIfAllowed })
  }
}

/** The same for a frame that fills the screen. It can't be asked before it does, so it has to give that up again. */
export function askBeforeFilling(askAddress: string): void {
  document.addEventListener('fullscreenchange', async () => {
    const frame = document.fullscreenElement
    if (!(frame instanceof HTMLIFrameElement)) return
    const reply = await fetch(askAddress, { method: 'POST', body: JSON.stringify(['fullscreen', frame.src]) })
    if (!(await reply.text())) await document.exitFullscreen()
  })
}

/** What a page that the system doesn't show knows of that. */
export function markVisibility(isHidden: boolean): void {
  const visibilityState = isHidden ? 'hidden' : 'visible'
  for (const [name, value] of Object.entries({ hidden: isHidden, visibilityState }))
    Object.defineProperty(document, name, { value, configurable: true })
  document.dispatchEvent(new Event('visibilitychange'))
}

/** Tells the host what a person does to the window on the screen. */
export function reportWindow(bindingName: string): void {
  const post = (globalThis as unknown as Record<string, Call>)[bindingName]
  const report = () => {
    const values = [document.hasFocus(), outerWidth, outerHeight]
    post(JSON.stringify({ channel: bindingName, values }))
  }
  for (const change of ['focus', 'blur', 'resize']) addEventListener(change, report)
}

/** Tells the host of the keys and mouse buttons that go down and up in the page. */
export function reportKeys(bindingName: string): void {
  const post = (globalThis as unknown as Record<string, Call>)[bindingName]
  const BUTTONS = [1, 3, 2, 4, 5]
  const report = (event: Event) => {
    const channel = event.type.replace(/^(key|mouse)/, 'EVENT_$1_').toUpperCase()
    const key = event instanceof KeyboardEvent && { rawcode: event.keyCode }
    const values = [channel, key || { button: BUTTONS[(event as MouseEvent).button] }]
    post(JSON.stringify({ channel: 'stand-in-key', values }))
  }
  for (const type of ['keydown', 'keyup', 'mousedown', 'mouseup']) addEventListener(type, report, true)
}

/** What a preload script gets from `require('electron')`. */
export function preloadModule(expose: Call, bindingName: string, syncAddress: string) {
  const listeners = new Map<string, Set<Call>>()
  const world = globalThis as unknown as Record<string, Call>
  const post = world[bindingName]

  const revive = (_key: string, value: unknown) =>
    value && typeof value === 'object' && '$bytes' in value
      ? Uint8Array.from(atob(value.$bytes as string), (letter) => letter.charCodeAt(0))
      : value

  world.kivoDeliver = (message) => {
    const { channel, values } = JSON.parse(message as string, revive) as {
      channel: string
      values: unknown[]
    }
    listeners.get(channel)?.forEach((listener) => listener({}, ...values))
  }

  const ipcRenderer = {
    send: (channel: string, ...values: unknown[]) => void post(JSON.stringify({ channel, values })),
    sendSync(channel: string, ...values: unknown[]) {
      const request = new XMLHttpRequest()
      request.open('POST', syncAddress, false)
      request.send(JSON.stringify({ channel, values }))
      return (JSON.parse(request.responseText, revive) as unknown[])[0]
    },
    on(channel: string, listener: Call) {
      listeners.set(channel, (listeners.get(channel) ?? new Set()).add(listener))
      return ipcRenderer
    },
  }
  return {
    ipcRenderer,
    contextBridge: { exposeInMainWorld: (name: string, api: unknown) => expose(0, name, api) },
    // A browser's page never learns where a file lies.
    webUtils: { getPathForFile: () => '' },
  }
}
