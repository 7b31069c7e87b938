import { spawnSync } from 'node:child_process'
import { existsSync, mkdirSync, renameSync, statSync } from 'node:fs'
import { join } from 'node:path'

/**
 * Without its command line tools a Mac has a `cc` that only offers to install them, and those of Windows may lack what
 * the library needs of the system.
 */
const isCompiler = (cc: string) =>
  process.platform !== 'win32' && spawnSync(cc, ['--version'], { stdio: 'ignore' }).status === 0

/** Compiles the development library where needed and gives its path, or nothing without a C compiler that fits. */
export function buildNativeLibrary(root: string = process.cwd()): string | undefined {
  const source = join(root, 'dev/native/kivo.c')
  const folder = join(root, '.cache/native')
  const library = join(folder, 'libkivo.so')
  if (existsSync(library) && statSync(library).mtimeMs > statSync(source).mtimeMs) return library

  mkdirSync(folder, { recursive: true })
  const draft = `${library}.${process.pid}`
  const options = ['-shared', '-fPIC', '-O1', '-Wall', '-pthread']
  const cc = process.env.CC ?? 'cc'
  const { status, stderr } = spawnSync(cc, [...options, '-o', draft, source], { encoding: 'utf8' })
  if (status !== 0) {
    if (isCompiler(cc)) throw new Error(`dev/native/kivo.c does not compile:\n${stderr}`)
    return undefined
  }
  renameSync(draft, library)
  return library
}
