import { cp, mkdir, mkdtemp, rm, symlink, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { pathToFileURL } from 'node:url'
import { settingsForService } from '../../contract/service-settings'
import { startClient } from '../../dev/desktop/client'
import { findChromium } from '../../dev/desktop/chromium'
import { root } from '../../dev/desktop/root'
import { buildForElectron } from '../../dev/run/build'

/** The stand-in in Electron's place. This machine's part of `koffi` must have loaded before it passes for Windows. */
const ELECTRON = `import 'koffi'
export * from '${pathToFileURL(join(root, '.cache/desktop/electron.js'))}'
Object.defineProperty(process, 'platform', { value: 'win32' })`

/**
 * A release for this service in a folder of its own, with the given file as `kivo.dll`. What its `npm` step installs for
 * Windows comes for this machine.
 */
export async function installRelease(service: string, library: string) {
  const folder = await mkdtemp(join(tmpdir(), 'kivo-release-'))
  const inFolder = (...path: string[]) => join(folder, 'app', ...path)
  const profile = join(folder, 'profile')
  await mkdir(inFolder('node_modules/electron'), { recursive: true })
  await mkdir(join(profile, 'program'), { recursive: true })
  const packages = ['koffi', '@koromix'].map((name) =>
    cp(join(root, 'node_modules', name), inFolder('node_modules', name), { recursive: true }),
  )
  await Promise.all([
    ...packages,
    buildForElectron(undefined, inFolder()),
    cp(join(root, 'dist/preload.cjs'), inFolder('preload.cjs')),
    symlink(join(root, 'dist/ui'), inFolder('ui'), 'junction'),
    writeFile(inFolder('settings.json'), JSON.stringify(settingsForService(service))),
    writeFile(inFolder('node_modules/electron/package.json'), '{ "type": "module", "main": "index.js" }'),
    writeFile(inFolder('node_modules/electron/index.js'), ELECTRON),
    cp(library, join(profile, 'program/kivo.dll')),
  ])

  const args = ['--headless', `--user-data-dir=${profile}`, '--remote-debugging-port=0']
  // What the program starts by its own path is the same release.
  const command = [process.execPath, inFolder('main.js'), ...args].map((word) => `'${word}'`).join(' ')
  await writeFile(join(profile, 'program/Kivo.exe'), `#!/bin/sh\nexec ${command} "$@"`, { mode: 0o755 })

  process.env.KIVO_CHROMIUM ??= findChromium()
  const start = () => startClient({ service, args, program: inFolder('main.js'), quiet: true })
  return {
    profile,
    start,
    remove: () => rm(folder, { recursive: true, force: true, maxRetries: 9, retryDelay: 100 }),
  }
}
