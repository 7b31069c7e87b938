import { AgoraEngine } from './agora'
import { MusicPlayers } from './music'
import { createTrtcSdk } from './trtc'

/** What `require` gives for other makers' packages that have to do with voice; the service carries the voices. */
export function createVoicePackages(service: string): Record<string, unknown> {
  const music = new MusicPlayers()
  return {
    'agora-electron-sdk': { createAgoraRtcEngine: () => new AgoraEngine(service, music) },
    'trtc-electron-sdk': createTrtcSdk(service, music),
    'kivo-music-hook': music,
    koffi: music.koffi,
    // A page has no files; these two find the place of the plug-in's library.
    'node:fs': { existsSync: () => true },
    'node:path': { dirname: () => '', join: (...parts: string[]) => parts.join('/') },
  }
}
