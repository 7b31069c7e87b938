import type { MusicHook } from '@contract/music-hook'
import { functionsOf } from './voice-sdk'

/** The maker's package for music players, or nothing where it isn't installed. */
export function loadMusicHook(load: (name: string) => unknown): MusicHook | undefined {
  try {
    return functionsOf(load('kivo-music-hook') as MusicHook, {
      kivoMusicPlayerList: true,
      kivoMusicStartInject: true,
      kivoMusicStopInject: true,
    })
  } catch (error) {
    console.warn('there is no music hook', error)
    return undefined
  }
}
