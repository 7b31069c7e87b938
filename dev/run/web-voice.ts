import { createHash } from 'node:crypto'
import { mkdirSync, writeFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { buildSync } from 'esbuild'
import { defaultServiceSettings, type ServiceSettings } from '../../contract/service-settings'
import { root } from '../desktop/root'

/** Bundles the stand-in for a voice service's web SDK where the local service finds it, and gives its digest. */
function digestOfSdk(name: string): string {
  const outfile = join(root, `.cache/voice/${name}.js`)
  const { outputFiles } = buildSync({
    absWorkingDir: root,
    entryPoints: [`dev/voice/${name}.ts`],
    outfile,
    write: false,
    bundle: true,
    minify: true,
    target: 'chrome140',
  })
  // Another start may be writing the same file.
  const { contents } = outputFiles[0]!
  mkdirSync(dirname(outfile), { recursive: true })
  writeFileSync(outfile, contents)
  return `sha256-${createHash('sha256').update(contents).digest('base64')}`
}

/** The outside files of development, with the digests of those that are built from the sources as they are now. */
export function builtOutsideFiles(): ServiceSettings['outsideFiles'] {
  const { agoraWeb, trtcWeb, ...others } = defaultServiceSettings.outsideFiles
  return {
    ...others,
    agoraWeb: { ...agoraWeb, integrity: digestOfSdk('agora-web') },
    trtcWeb: { ...trtcWeb, integrity: digestOfSdk('trtc-web') },
  }
}
