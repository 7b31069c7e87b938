import { authPermission } from '@/core/permission'
import type { Figure } from '../../dev/run/bench'

const CHECKS = 200_000
const MICROSECOND = 1e-3
/** A value that holds the right, one that lacks it, and one with bits beyond the 32nd. */
const VALUES = ['3ffffff', '40', '10000000440']

/** Milliseconds for one check. */
function measureCheck(): number {
  const start = performance.now()
  let held = 0
  for (let i = 0; i < CHECKS; i++) if (authPermission.SEND_MESSAGES(VALUES[i % VALUES.length])) held++
  const time = (performance.now() - start) / CHECKS
  if (held < CHECKS / 2) throw new Error('the checks gave wrong answers')
  return time
}

export const figures: Figure[] = [
  {
    name: 'one permission check, in microseconds',
    limit: 0.2,
    async measure() {
      measureCheck()
      return { felt: measureCheck(), yardstick: MICROSECOND }
    },
  },
]
