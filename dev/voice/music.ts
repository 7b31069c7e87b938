import type { MusicHook, MusicPlayer } from '../../contract/music-hook'

/** The package that finds music players: two of them always run here. */
export class MusicPlayers implements MusicHook {
  readonly #running: MusicPlayer[] = [
    { id: 1, pid: 4100, name: '网易云音乐', admin: false },
    { id: 2, pid: 4200, name: 'QQ音乐', admin: true },
  ]
  #captured?: number
  hasPlugin = false
  onCapture = () => {}

  get isCaptured(): boolean {
    return this.#captured !== undefined
  }
  kivoMusicPlayerList = () => this.#running
  kivoMusicStartInject(pid: number, done: () => void): void {
    this.#captured = pid
    this.onCapture()
    done()
  }
  kivoMusicStopInject(pid: number): void {
    if (this.#captured === pid) this.#captured = undefined
    this.onCapture()
  }

  /** What opens the plug-in's library and gives its functions, of which the last one called turns it on. */
  readonly koffi = {
    load: () => ({
      func: () => () => {
        this.hasPlugin = true
        return 1
      },
    }),
  }
}
