/** A music player that runs now. */
export interface MusicPlayer {
  /** The number of its kind in `MUSIC_PLAYER_LIST`. */
  id: number
  pid: number
  name: string
  /** Its sound can be captured only with administrator rights. */
  admin?: boolean
}

/** The package that finds music players and captures the sound of one for the voice SDK's plug-in. */
export interface MusicHook {
  kivoMusicPlayerList(): MusicPlayer[]
  kivoMusicStartInject(pid: number, done: () => void): void
  kivoMusicStopInject(pid: number): void
}
