import { MIC_TEST_LEVEL_MAX } from '@/core/voice-controller'

/**
 * Turns the volumes of one user, which go up to the loudest, into a level from 0 to 100 for a meter. It goes in so many
 * steps and half of the way at a time, so that the meter doesn't tremble.
 */
export function createLevelSmoother(steps: number, loudest: number): (volume: number) => number {
  let level = 0
  return (volume) => {
    level = (level + Math.min(volume / loudest, 1)) / 2
    return Math.round((Math.round(level * steps) / steps) * 100)
  }
}

/** Turns the volumes of the microphone test into its levels: the loudest so far, and a margin, is the full scale. */
export function createTestLevel(margin: () => number): (volume: number) => number {
  let max = 0
  return (volume) => {
    if (volume > max) max = volume + margin()
    return max ? Math.ceil((volume / max) * MIC_TEST_LEVEL_MAX) : 0
  }
}
