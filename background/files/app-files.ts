import { readFile } from 'node:fs/promises'
import nodePath, { type PlatformPath } from 'node:path'
import { fileHeaders } from '@contract/content-policy'
import { log } from '../logs'
import { serviceSettings } from '../settings/service-settings'

const types: Record<string, string> = {
  '.html': 'text/html',
  '.htm': 'text/html',
  '.css': 'text/css',
  '.js': 'text/javascript',
  '.mjs': 'text/javascript',
  '.svg': 'image/svg+xml',
  '.svgz': 'image/svg+xml',
  '.json': 'application/json',
  '.wasm': 'application/wasm',
}

/** The file that an address of the `app` scheme names, or nothing when it lies outside the folder. */
export function fileInFolder(
  folder: string,
  address: string,
  path: PlatformPath = nodePath,
): string | undefined {
  const file = path.join(folder, decodeURIComponent(new URL(address).pathname))
  const fromFolder = path.relative(folder, file)
  return fromFolder.startsWith('..') || path.isAbsolute(fromFolder) ? undefined : file
}

/**
 * The built parts carry a digest of their contents in their names, so a window that opens again needn't ask for them.
 */
const isBuiltPart = (path: string) => /^\/(?:page-)?assets\//.test(path)
const FOREVER = { 'cache-control': 'max-age=31536000, immutable' }

/** Answers a request of the `app` scheme from the application's own files. */
export async function answerAppFile(folder: string, address: string): Promise<Response> {
  const { pathname } = new URL(address)
  const headers = fileHeaders(pathname, serviceSettings)
  try {
    const file = fileInFolder(folder, address)
    if (!file) throw new Error('outside the application folder')
    const type = types[nodePath.extname(file).toLowerCase()]
    return new Response(await readFile(file), {
      headers: { ...headers, ...(type && { 'content-type': type }), ...(isBuiltPart(pathname) && FOREVER) },
    })
  } catch (error) {
    log.error(`Failed to read ${address} on app protocol`, String(error))
    return new Response(null, { status: 404, headers })
  }
}
