/** A game or program that runs now. */
export interface RunningGame {
  id: number
  title: string
  titleCN?: string
  path?: string
  icon?: string
  /** When it was started, in seconds. */
  time: number
}

/** The running games of the library, and those that the user added. */
export interface PlayingGames {
  gameList?: RunningGame[]
  customGameList?: RunningGame[]
}

/** An entry of the service's game library; the native detection reads the rest of it. */
export interface LibraryGame {
  id: number
  title: string
  titleCN?: string
  icon?: string
  [detail: string]: unknown
}

/** A running program that the user can add as a game. */
export interface RunningProgram {
  exe: string
  path: string
  desc?: string
  title?: string
  showname?: string
}

/** A program that the user added as a game. */
export interface CustomGame {
  id: number
  title: string
  path: string
  /** When it was last seen starting, in seconds. */
  time: number
  /** A data address, once the host has extracted the program's icon. */
  icon?: string
  featureList: { exe: string; description?: string }[]
}

export type GameMonitorRequest =
  | { action: 'updateGameLib'; gameList: LibraryGame[] }
  | ({ action: 'addCustomGame' } & RunningProgram)
  | { action: 'removeCustomGame'; id: number }
  | { action: 'updateCustomGame'; id: number; showname: string }
  | { action: 'listApp' | 'listPlayingGame' | 'listCustomGameHistory' }
