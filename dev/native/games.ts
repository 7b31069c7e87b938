import { mkdirSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'

/** Lets games of the library run on the machine of the client with this profile, from so many minutes ago. */
export function runGames(profile: string, games: { id: number; minutes: number }[]): void {
  const running = games.map(({ id, minutes }) => ({
    id: String(id),
    type: '1',
    path: `C:\\Games\\game${id}.exe`,
    time: Math.floor(Date.now() / 1000) - minutes * 60,
  }))
  mkdirSync(profile, { recursive: true })
  writeFileSync(join(profile, 'running-games.json'), JSON.stringify({ games: running }))
}
