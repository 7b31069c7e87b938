import type { Figure } from '../../dev/run/bench'
import { openKivo } from '../harness/kivo'
import { openEmptyPage, timeToOpen } from './openings'

export const figures: Figure[] = [
  {
    name: 'the client from its start to its first screen, against an empty page in a fresh browser',
    // Quiet runs: 2.9 with Chromium 156, 3.5 with 150.
    limit: 4,
    async measure() {
      const kivo = await openKivo()
      const felt = await timeToOpen(async () => (await kivo.open()).close)
      const yardstick = await timeToOpen(openEmptyPage)
      await kivo.close()
      return { felt, yardstick }
    },
  },
]
