import { createPrivateKey, createPublicKey } from 'node:crypto'
import { readdirSync, readFileSync, writeFileSync } from 'node:fs'
import { basename, join, relative } from 'node:path'
import { PACKAGE_NAME, packUpdate } from '../service/update-package'

/** Makes an update package of all files in a folder, signed with the maker's private key. */
const [keyFile, folder, file] = process.argv.slice(2)
if (!keyFile || !folder || !file) throw new Error('Name the private key, the folder and the package')
const name = basename(file)
if (!PACKAGE_NAME.test(name)) throw new Error(`No client asks for a package called ${name}`)
const key = createPrivateKey(readFileSync(keyFile))
if (key.asymmetricKeyType !== 'ed25519') throw new Error('Clients know only signatures by Ed25519')

const files = readdirSync(folder, { recursive: true, withFileTypes: true })
  .filter((entry) => entry.isFile())
  .map((entry) => join(entry.parentPath, entry.name))
  .map((path) => [relative(folder, path).replaceAll('\\', '/'), readFileSync(path)] as const)
const archive = packUpdate(name, Object.fromEntries(files), key)
writeFileSync(file, archive)

const updateKey = createPublicKey(key).export({ format: 'der', type: 'spki' }).toString('base64')
console.log(`${file} has ${archive.length} bytes. Clients take it whose updateKey is ${updateKey}`)
process.exit()
