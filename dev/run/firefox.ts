import { findProgram } from '../desktop/chromium'

const PLACES = [
  '/Applications/Firefox.app/Contents/MacOS/firefox',
  'C:/Program Files/Mozilla Firefox/firefox.exe',
]

/** The Firefox that `KIVO_FIREFOX` names, or the first one found. */
export const findFirefox = (): string | undefined =>
  process.env.KIVO_FIREFOX || findProgram(['firefox-esr', 'firefox'], PLACES)
