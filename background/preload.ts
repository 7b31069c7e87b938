import { contextBridge, ipcRenderer, webUtils } from 'electron'
import type { HostBridge, HostListener } from '@contract/host-bridge'
import { hostToUiChannels, uiToHostChannels } from '@contract/host-channels'
import type { HostToUi } from '@contract/host-messages'
import type { ServiceSettings } from '@contract/service-settings'
import { isSamePage } from './addresses'
import { loadMusicHook } from './voice/music-hook'
import { createTrtcEngine } from './voice/trtc-sdk'
import { createVoiceEngine } from './voice/voice-sdk'

const argument = (name: string) =>
  process.argv.find((text) => text.startsWith(`--kivo-${name}=`))?.slice(`--kivo-${name}=`.length)

function readServiceSettings(): Partial<ServiceSettings> {
  const bytes = Uint8Array.from(atob(argument('settings') ?? btoa('{}')), (letter) => letter.charCodeAt(0))
  return JSON.parse(new TextDecoder().decode(bytes)) as Partial<ServiceSettings>
}

let listener: HostListener | undefined
for (const channel of Object.keys(hostToUiChannels) as (keyof HostToUi)[]) {
  ipcRenderer.on(channel, (_event, payload: HostToUi[typeof channel]) => listener?.(channel, payload))
}

const bridge: HostBridge = {
  send(channel, payload) {
    if (!Object.hasOwn(uiToHostChannels, channel)) throw new Error(`The host knows no message ${channel}`)
    ipcRenderer.send(channel, payload)
  },
  receive: (newListener) => void (listener = newListener),
  isMaximized: () => ipcRenderer.sendSync('window-event', 'window-is-maximized') === true,
  copyImage: (dataUrl) => ipcRenderer.send('EVENT_COPY_IMAGE', dataUrl),
  pathOf(file) {
    const path = webUtils.getPathForFile(file)
    if (path) ipcRenderer.send('EVENT_FILE_CHOSEN', path)
    return path
  },
  openExternal: (url) => ipcRenderer.send('EVENT_OPEN_EXTERNAL', url),
  createVoiceEngine: () => createVoiceEngine(require),
  createTrtcEngine: () => createTrtcEngine(require),
  loadMusicHook: () => loadMusicHook(require),
  platform: process.platform as HostBridge['platform'],
  appVersion: argument('version') ?? '',
  isAfterSilence: Boolean(argument('after-silence')),
  serviceSettings: readServiceSettings(),
}
if (isSamePage(location.href, argument('page') ?? '')) contextBridge.exposeInMainWorld('kivoHost', bridge)
