import { createHash, createPublicKey, verify } from 'node:crypto'
import { createReadStream } from 'node:fs'
import { open } from 'node:fs/promises'
import { pipeline } from 'node:stream/promises'
import { PACKAGE_SIGNATURE_BYTES, signedPackageText } from '@contract/updates'

/** Whether the package is the one that the maker signed under this name, and as long as the manifest says. */
export async function isSoundPackage(
  file: string,
  name: string,
  size: number | undefined,
  publicKey: string,
): Promise<boolean> {
  const handle = await open(file)
  const signature = Buffer.alloc(PACKAGE_SIGNATURE_BYTES)
  const { size: found } = await handle.stat()
  const contentEnd = found - PACKAGE_SIGNATURE_BYTES
  try {
    if ((size !== undefined && found !== size) || contentEnd <= 0) return false
    await handle.read(signature, 0, PACKAGE_SIGNATURE_BYTES, contentEnd)
  } finally {
    await handle.close()
  }
  const digest = createHash('sha256')
  await pipeline(createReadStream(file, { end: contentEnd - 1 }), digest)
  const key = createPublicKey({ key: Buffer.from(publicKey, 'base64'), format: 'der', type: 'spki' })
  return verify(null, Buffer.from(signedPackageText(name, digest.digest('hex'))), key, signature)
}
