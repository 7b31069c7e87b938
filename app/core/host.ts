import { onScopeDispose } from 'vue'
import type { FileDownloadState, SaveFileRequest } from '@contract/files'
import type { HostToUi, UiToHost } from '@contract/host-messages'
import { isDesktopClient } from './utils/environment'

type Listener<K extends keyof HostToUi> = (payload: HostToUi[K]) => void

const listeners = new Map<keyof HostToUi, Set<Listener<never>>>()
const bridge = typeof window === 'undefined' ? undefined : window.kivoHost

const hear = (channel: keyof HostToUi, payload: unknown) =>
  listeners.get(channel)?.forEach((listener) => (listener as (value: unknown) => void)(payload))
bridge?.receive(hear)

/** What the page does itself in a browser; the shell fills it in. */
export const pageWork: {
  saveFile?: (request: SaveFileRequest, report: (state: FileDownloadState) => void) => Promise<void>
} = {}
const saveInPage = (request: SaveFileRequest) =>
  pageWork.saveFile?.(request, (state) => hear('EVENT_UPDATE_FILE_DOWNLOAD', state))

/**
 * The host process as the UI sees it. Without one, as in unit tests, messages go nowhere; in a browser the page saves
 * files itself.
 */
export const host = {
  send<K extends keyof UiToHost>(
    channel: K,
    ...payload: UiToHost[K] extends void ? [] : [UiToHost[K]]
  ): void {
    if (!isDesktopClient && channel === 'EVENT_SAVE_FILE') void saveInPage(payload[0] as SaveFileRequest)
    else bridge?.send(channel, payload[0] as UiToHost[K])
  },
  on<K extends keyof HostToUi>(channel: K, listener: Listener<K>): void {
    if (!listeners.has(channel)) listeners.set(channel, new Set())
    listeners.get(channel)!.add(listener as Listener<never>)
  },
  off<K extends keyof HostToUi>(channel: K, listener: Listener<K>): void {
    listeners.get(channel)?.delete(listener as Listener<never>)
  },
  /** The next message of this kind, such as the answer to a question that is asked right after. */
  next<K extends keyof HostToUi>(channel: K): Promise<HostToUi[K]> {
    return new Promise((resolve) => {
      const heard: Listener<K> = (payload) => {
        host.off(channel, heard)
        resolve(payload)
      }
      host.on(channel, heard)
    })
  },
  isMaximized: () => bridge?.isMaximized() ?? false,
  copyImage: (dataUrl: string) => bridge?.copyImage(dataUrl),
  /** Empty for a file that lies nowhere on the disk, such as a pasted picture. */
  pathOf: (file: File) => bridge?.pathOf(file) ?? '',
  openExternal: (url: string) =>
    bridge ? bridge.openExternal(url) : void window.open(url, '_blank', 'noopener'),
  createVoiceEngine: () => bridge?.createVoiceEngine(),
  createTrtcEngine: () => bridge?.createTrtcEngine(),
  loadMusicHook: () => bridge?.loadMusicHook(),
  platform: bridge?.platform ?? 'linux',
  isAfterSilence: bridge?.isAfterSilence ?? false,
  appVersion: bridge?.appVersion ?? String(import.meta.env.VERSION ?? '1.0.0'),
}

/** Hears a host message for as long as the calling component lives. */
export function useHostMessage<K extends keyof HostToUi>(channel: K, listener: Listener<K>): void {
  host.on(channel, listener)
  onScopeDispose(() => host.off(channel, listener))
}
