import { createPrivateKey, generateKeyPairSync } from 'node:crypto'
import { version as installed } from '../../package.json'
import { versionText, type UpdateManifest } from '../../contract/updates'
import { packUpdate } from './update-package'

export interface UpdateOrder extends Partial<UpdateManifest> {
  /** Somebody else's signature stands in the packages. */
  isForged?: boolean
}

/** The private half of the `updateKey` in the settings of development copies. No release has it. */
const DEVELOPMENT_KEY = createPrivateKey({
  key: Buffer.from('MC4CAQAwBQYDK2VwBCIEIEHQ4XqW8rUuHSXULzP5V8c8jPxQD8LzvudXOt9z1OQg', 'base64'),
  format: 'der',
  type: 'pkcs8',
})

const MANIFEST = /^\/hot_update(?:_test)?\/(?:win32|darwin)\/ia32\/info\.json$/
const PACKAGE =
  /^\/(?:hot_update(?:_test)?\/win32\/ia32\/(app_[\d.]+\.zip)|update(?:_test)?\/win32\/(kivo_[\d.]+\.zip))$/

/** What people download by hand; here a file that says so. */
const INSTALLER = /^\/(?:Kivo_Setup\.exe|kivo(?:-oversea(?:-32)?)?\.apk)$/

/** The download host: which version is the newest, and the packages that lift older ones. */
export function createDownloads() {
  const manifest = { version: installed, devVersion: 0, minVersion: '0.1.0', minHotUpgradeVersion: '0.1.0' }
  let offered: UpdateOrder = {}

  const pack = (name: string) =>
    packUpdate(
      name,
      { 'app/about.txt': Buffer.from(name.repeat(2000)) },
      offered.isForged ? generateKeyPairSync('ed25519').privateKey : DEVELOPMENT_KEY,
    )

  function describe(): UpdateManifest {
    const newest = { ...manifest, ...offered }
    const isUpgradeToTestVersion = newest.version === installed
    return {
      size: pack(`app_${versionText({ ...newest, isUpgradeToTestVersion })}.zip`).length,
      kivoSize: pack(`kivo_${newest.minHotUpgradeVersion}.zip`).length,
      ...newest,
    }
  }

  return {
    /** Offers another version from now on; without fields the one that runs. */
    offer: (order: UpdateOrder) => void (offered = order),
    get(path: string) {
      if (MANIFEST.test(path)) {
        return { type: 'application/json', bytes: Buffer.from(JSON.stringify(describe())) }
      }
      if (INSTALLER.test(path))
        return { type: 'application/octet-stream', bytes: Buffer.from('no installer') }
      const [, app, kivo] = PACKAGE.exec(path) ?? []
      const name = app ?? kivo
      return name ? { type: 'application/zip', bytes: pack(name) } : undefined
    },
  }
}
