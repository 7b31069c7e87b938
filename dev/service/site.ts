import { existsSync, readFileSync, statSync } from 'node:fs'
import type { IncomingMessage, ServerResponse } from 'node:http'
import { extname, join, sep } from 'node:path'
import { moveToService, siteOf } from '../../contract/service-settings'
import { typeOf } from './storage'

/** Places in the web version, which is the client itself: it knows them by the fragment of its one page. */
const IN_WEB_VERSION = /^\/(?:(?:channel|s|poap|article|bot)\/.|(?:channel|i|a|invite|about-us)$)/

/** Parts of the site that are not this project's, and what shows something like them. */
const ELSEWHERE: [page: RegExp, instead: string][] = [
  [/^\/games(?:\/|$)/, '/web/#/channel/discover'],
  [/^\/p\/(\d+)$/, '/web/#/a?id=$1'],
]

const TEXT_TYPES: Record<string, string> = {
  '.html': 'text/html; charset=utf-8',
  '.css': 'text/css; charset=utf-8',
  '.js': 'text/javascript; charset=utf-8',
}

function fileAt(folder: string, path: string): string | undefined {
  const file = join(folder, path.endsWith('/') ? `${path}index.html` : path)
  return file.startsWith(folder + sep) && existsSync(file) && statSync(file).isFile() ? file : undefined
}

/**
 * The web site, which has a name of its own and so an origin of its own: its pages as the build left them,
 * and the client as its web version.
 */
export function createSite(service: string, built = join(process.cwd(), 'dist')) {
  const { host } = new URL(siteOf(service))
  const isFor = ({ headers }: IncomingMessage) => headers.host === host

  function answer({ url = '/' }: IncomingMessage, response: ServerResponse): void {
    const { pathname, search } = new URL(url, service)
    const elsewhere = ELSEWHERE.find(([page]) => page.test(pathname))
    if (elsewhere || IN_WEB_VERSION.test(pathname)) {
      const location = elsewhere ? pathname.replace(...elsewhere) : `/web/#${pathname}${search}`
      return void response.writeHead(302, { location }).end()
    }
    const path = decodeURIComponent(pathname)
    const found = path.startsWith('/web/')
      ? fileAt(join(built, 'ui'), path.slice('/web'.length))
      : fileAt(join(built, 'site'), path)
    const file = found ?? fileAt(join(built, 'site'), '/error/404.html')
    if (!file) return void response.writeHead(404).end('The site has not been built')
    const text = TEXT_TYPES[extname(file)]
    response.writeHead(found ? 200 : 404, { 'content-type': text ?? typeOf(file) })
    response.end(text ? moveToService(readFileSync(file, 'utf8'), service) : readFileSync(file))
  }

  return { isFor, answer }
}
