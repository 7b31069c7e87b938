import type { LaunchOptions } from 'playwright-core'

/** Firefox as journeys need it: with a microphone that sounds, and speakers that the machine need not have. */
export const firefoxOptions = (executablePath?: string): LaunchOptions => ({
  executablePath,
  channel: 'moz-firefox',
  firefoxUserPrefs: {
    'media.navigator.streams.fake': true,
    'media.navigator.permission.disabled': true,
    'media.cubeb.force_mock_context': true,
  },
})
