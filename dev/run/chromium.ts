import { execFileSync, spawnSync } from 'node:child_process'
import { findChromium } from '../desktop/chromium'
import { findFirefox } from './firefox'

const hasApt =
  process.platform === 'linux' && process.getuid?.() === 0 && spawnSync('apt-get', ['--version']).status === 0

function install(...packages: string[]): void {
  console.log(`Installing ${packages.join(' and ')} …`)
  const apt = (...args: string[]) =>
    execFileSync('apt-get', ['-qq', ...args], {
      stdio: ['ignore', 'ignore', 'inherit'],
      env: { ...process.env, DEBIAN_FRONTEND: 'noninteractive' },
    })
  try {
    apt('update')
    apt('install', '-y', '--no-install-recommends', ...packages)
  } catch (error) {
    console.error((error as Error).message)
  }
}

/** Without a Chinese font a page drawn without a screen shows boxes; a desktop system brings one. */
const lacksChineseFont = () => !spawnSync('fc-list', [':lang=zh-cn'], { encoding: 'utf8' }).stdout?.trim()

/** Sees to the Chromium that shows the stand-in window. Installs it where that is possible, or says what to do. */
export function prepareChromium(): void {
  if (hasApt && !findChromium()) install('chromium')
  if (hasApt && lacksChineseFont()) install('fontconfig', 'fonts-noto-cjk')
  if (findChromium()) return
  console.error(
    'Kivo needs Chromium or Chrome: install it, or put the path of its program into KIVO_CHROMIUM.',
  )
  process.exit(1)
}

/** Sees to the Firefox in which one journey tries the web version. Installs it where that is possible. */
export function prepareFirefox(): void {
  if (hasApt && !findFirefox()) install('firefox-esr')
  if (!findFirefox())
    console.log('Without Firefox its journey is left out: install it to have that run, too.')
}
