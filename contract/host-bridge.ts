import type { HostToUi, UiToHost } from './host-messages'
import type { MusicHook } from './music-hook'
import type { ServiceSettings } from './service-settings'
import type { TrtcEngine } from './trtc-sdk'
import type { VoiceEngine } from './voice-sdk'

export type HostListener = <K extends keyof HostToUi>(channel: K, payload: HostToUi[K]) => void

/** What the preload script puts on the page's window as `kivoHost`; all that the page can reach of the host. */
export interface HostBridge {
  send<K extends keyof UiToHost>(channel: K, payload?: UiToHost[K]): void
  /** Registers the one hearer of everything that the host sends; `app/core/host.ts` deals it out. */
  receive(listener: HostListener): void
  isMaximized(): boolean
  /** Writes an image to the system clipboard. */
  copyImage(dataUrl: string): void
  /** Where a file that the user chose or dropped lies on the disk; empty for one that lies nowhere. */
  pathOf(file: File): string
  /** Opens an address in the system browser; the host refuses schemes that it does not let out. */
  openExternal(url: string): void
  /** Make the engines of the two voice SDKs; nothing where an SDK isn't installed. */
  createVoiceEngine(): VoiceEngine | undefined
  createTrtcEngine(): TrtcEngine | undefined
  /** Nothing where the package isn't installed. */
  loadMusicHook(): MusicHook | undefined
  readonly platform: 'win32' | 'darwin' | 'linux'
  readonly appVersion: string
  /** The page before this one has never answered, or not for long. */
  readonly isAfterSilence: boolean
  readonly serviceSettings: Partial<ServiceSettings>
}

declare global {
  interface Window {
    kivoHost?: HostBridge
  }
}
