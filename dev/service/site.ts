import { existsSync, readFileSync, statSync } from 'node:fs'
import type { IncomingMessage, ServerResponse } from 'node:http'
import { extname, join, sep } from 'node:path'
import { moveToService, settingsForService, siteOf } from '../../contract/service-settings'
import { siteRules } from './site-rules'
import { typeOf } from './storage'

/** Parts of the site that are not this project's, and what shows something like them. */
const ELSEWHERE: [page: RegExp, instead: string][] = [
  [/^\/games(?:\/.*)?$/, '/channel/discover'],
  [/^\/p\/(\d+)$/, '/a?id=$1'],
]

/** Where the build leaves what a release has in one folder with the rest of the site. */
const FOLDERS: [path: RegExp, folder: string][] = [
  [/^\/web\//, '.'],
  [/^\/(?:gadget|page-assets)\//, 'ui'],
  [/^/, 'site'],
]

const TEXT_TYPES: Record<string, string> = {
  '.html': 'text/html; charset=utf-8',
  '.css': 'text/css; charset=utf-8',
  '.js': 'text/javascript; charset=utf-8',
}
export const contentTypeOf = (file: string) => TEXT_TYPES[extname(file)] ?? typeOf(file)

/**
 * The web site, which has a name of its own and so an origin of its own: its pages and the client in a browser as the
 * build left them.
 */
export function createSite(service: string, built = join(process.cwd(), 'dist')) {
  const { host } = new URL(siteOf(service))
  const rules = siteRules(settingsForService(service))
  const isFor = ({ headers }: IncomingMessage) =>
    headers.host === host || rules.some((rule) => rule.host && rule.host === headers.host)

  function fileAt(path: string): string | undefined {
    const folder = join(built, FOLDERS.find(([start]) => start.test(path))![1])
    const file = join(folder, path.endsWith('/') ? `${path}index.html` : path)
    return file.startsWith(folder + sep) && existsSync(file) && statSync(file).isFile() ? file : undefined
  }

  function answer({ url = '/', headers }: IncomingMessage, response: ServerResponse): void {
    const { pathname, search } = new URL(url, service)
    const elsewhere = ELSEWHERE.find(([page]) => page.test(pathname))
    if (elsewhere) return void response.writeHead(302, { location: pathname.replace(...elsewhere) }).end()
    const path = decodeURIComponent(pathname)
    const rule = rules.find((one) => (one.host ?? host) === headers.host && new RegExp(one.path).test(path))
    if (rule?.location) {
      const location = pathname.replace(new RegExp(rule.path), rule.location) + search
      return void response.writeHead(302, { location }).end()
    }
    const found = fileAt(rule?.file ? path.replace(new RegExp(rule.path), rule.file) : path)
    const file = found ?? fileAt('/error/404.html')
    if (!file) return void response.writeHead(404).end('The site has not been built')
    response.writeHead(found ? 200 : 404, {
      'content-type': contentTypeOf(file),
      ...rule?.headers,
      // It can be on its way.
      ...(!found && { 'cache-control': 'no-cache' }),
    })
    response.end(
      extname(file) in TEXT_TYPES ? moveToService(readFileSync(file, 'utf8'), service) : readFileSync(file),
    )
  }

  return { isFor, answer }
}
