import { randomUUID } from 'node:crypto'
import type { EventEmitter } from 'node:events'
import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { defaultServiceSettings, type ServiceSettings } from '../../contract/service-settings'
import type { Session } from './cdp'
import { shellEvent } from './events'
import { ipcMain, toText } from './ipc'
import {
  askBeforeFilling,
  joinWorlds,
  preloadModule,
  reportKeys,
  reportWindow,
  showGuestsInFrames,
} from './page-world'
import { headless } from './profile'
import { root } from './root'
import { FRAME_QUESTION, syncAnswers } from './schemes'

interface PageMessage {
  channel: string
  values: unknown[]
}

export interface Sender extends EventEmitter {
  mainFrame: object
}

const WORLD = 'preload'
const NAME_NOT_RESOLVED = -105

/** Where the stand-in for the voice SDK finds the voice service. */
function serviceOrigin(): string {
  const given = JSON.parse(process.env.KIVO_SETTINGS || '{}') as Partial<ServiceSettings>
  return (given.apiHost ?? defaultServiceSettings.apiHost).production
}

/** Hands a message of the page to the host and gives what the host answers at once. */
function receive(sender: Sender, { channel, values }: PageMessage): unknown {
  const event = { ...shellEvent(), sender, senderFrame: sender.mainFrame, returnValue: undefined as unknown }
  ipcMain.emit(channel, event, ...values)
  return event.returnValue
}

/**
 * Lets a page run a preload script in a script world of its own from now on, and gives the way to send messages to
 * it. Only the top frame gets one.
 */
export async function attachPreload(
  cdp: Session,
  topFrame: string,
  { preload, additionalArguments }: { preload: string; additionalArguments: string[] },
  sender: Sender,
): Promise<(channel: string, values: unknown[]) => void> {
  const secret = randomUUID()
  const binding = `send_${secret.replaceAll('-', '')}`
  const syncPath = `/${secret}`
  const processPart = { argv: additionalArguments, platform: process.platform }
  let world: number | undefined

  syncAnswers.set(syncPath, (question) => toText([receive(sender, JSON.parse(question) as PageMessage)]))
  const checkPath = `${syncPath}/check`
  syncAnswers.set(checkPath, (address) =>
    fetch(address).then(
      () => '',
      () => String(NAME_NOT_RESOLVED),
    ),
  )
  cdp.on('Runtime.executionContextCreated', ({ context }) => {
    const { frameId } = context.auxData as { frameId: string }
    if (context.name === WORLD && frameId === topFrame) world = context.id
  })
  cdp.on('Runtime.bindingCalled', ({ name, payload }) => {
    if (name !== binding) return
    const message = JSON.parse(payload) as PageMessage
    if (message.channel === binding) sender.emit('window-changed', ...message.values)
    else receive(sender, message)
  })

  const addScript = (source: string, worldName?: string) =>
    cdp.send('Page.addScriptToEvaluateOnNewDocument', {
      source: `if (window === top) {${source}\n}`,
      worldName,
    })
  await Promise.all([
    cdp.send('Runtime.enable'),
    cdp.send('Runtime.addBinding', { name: binding, executionContextName: WORLD }),
    addScript(`(${joinWorlds})('${secret}', 'page', '${WORLD}', [
      (name, api) => void Object.defineProperty(window, name, { value: Object.freeze(api), enumerable: true })
    ])`),
    addScript(`(${showGuestsInFrames})(
      'http://app.localhost${checkPath}', 'https://tools.kivo.example', '${serviceOrigin()}/tools'
    )`),
    addScript(`(${askBeforeFilling})('http://app.localhost${FRAME_QUESTION}')`),
    headless || addScript(`(${reportWindow})('${binding}')`, WORLD),
    addScript(`(${reportKeys})('${binding}')`, WORLD),
    addScript(
      `const callPage = (${joinWorlds})('${secret}', '${WORLD}', 'page', [])
      const electron = (${preloadModule})(callPage, '${binding}', 'http://app.localhost${syncPath}')
      let voicePackages
      const load = (name) => (name === 'electron' ? electron : (voicePackages ??= loadVoicePackages())[name])
      function loadVoicePackages() {${readFileSync(join(root, '.cache/desktop/voice-sdk.js'), 'utf8')}
        return voiceSdk.createVoicePackages(${JSON.stringify(serviceOrigin())})
      }
      const address = location.href.replace(/^http:\\/\\/(\\w+)\\.localhost\\//, '$1://./')
      ;(function (require, process, location, module, exports) {${readFileSync(preload, 'utf8')}
      })(load, ${JSON.stringify(processPart)}, { href: address }, { exports: {} }, {})`,
      WORLD,
    ),
  ])

  return (channel, values) => {
    if (world === undefined) return
    const expression = `kivoDeliver(${JSON.stringify(toText({ channel, values }))})`
    cdp.send('Runtime.evaluate', { contextId: world, expression }).catch(() => {})
  }
}
