import { spawnSync } from 'node:child_process'
import { existsSync, mkdirSync, renameSync, statSync } from 'node:fs'
import { join } from 'node:path'

/** Compiles the development library where needed and gives its path, or nothing without a C compiler. */
export function buildNativeLibrary(root: string = process.cwd()): string | undefined {
  const source = join(root, 'dev/native/kivo.c')
  const folder = join(root, '.cache/native')
  const library = join(folder, 'libkivo.so')
  if (existsSync(library) && statSync(library).mtimeMs > statSync(source).mtimeMs) return library

  mkdirSync(folder, { recursive: true })
  const draft = `${library}.${process.pid}`
  const options = ['-shared', '-fPIC', '-O1', '-Wall', '-pthread']
  const compiler = spawnSync(process.env.CC ?? 'cc', [...options, '-o', draft, source], { encoding: 'utf8' })
  if (compiler.error) return undefined
  if (compiler.status !== 0) throw new Error(`dev/native/kivo.c does not compile:\n${compiler.stderr}`)
  renameSync(draft, library)
  return library
}
