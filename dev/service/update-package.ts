import { createHash, sign, type KeyObject } from 'node:crypto'
import { zipSync } from 'fflate'
import { PACKAGE_SIGNATURE_BYTES, signedPackageText } from '../../contract/updates'

/** The packages that clients ask for: of a version or test version alone, and of the whole program. */
export const PACKAGE_NAME = /^(?:app_\d+\.\d+\.\d+(?:\.\d+)?|kivo_\d+\.\d+\.\d+)\.zip$/

/**
 * An archive of these files; its comment is the signature of its name and of all that stands before. The same files give
 * the same archive.
 */
export function packUpdate(name: string, files: Record<string, Uint8Array>, key: KeyObject): Buffer {
  const archive = Buffer.from(zipSync(files, { mtime: '2024-01-01' }))
  archive.writeUInt16LE(PACKAGE_SIGNATURE_BYTES, archive.length - 2)
  const digest = createHash('sha256').update(archive).digest('hex')
  return Buffer.concat([archive, sign(null, Buffer.from(signedPackageText(name, digest)), key)])
}
