import { fileHeaders, KEPT_PAGES } from '../../contract/content-policy'
import type { ServiceSettings } from '../../contract/service-settings'

/** What a host of the web site does with the paths that match: the first rule that fits counts. */
export interface SiteRule {
  /** A regular expression. */
  path: string
  /** Where the rule is for another host of the service than the site's own. */
  host?: string
  /** What the address has in the place of the part that matches: the host leads on to it, with the same query. */
  location?: string
  /** What the file's path has in the place of the part that matches. */
  file?: string
  headers: Record<string, string>
}

const CLIENT_PAGE = '/web/index.html'

/**
 * How a host serves the client in a browser, beside the plain files of the site. Its one page answers at the addresses
 * of all its views, and its files are as well kept from each other as on the desktop.
 */
export function siteRules(settings: ServiceSettings): SiteRule[] {
  const headersOf = (path: string) => fileHeaders(path, settings)
  return [
    {
      path: '^/(?:(?:channel|s|poap|article|bot|thirdLogin)/.+|channel|i|a|invite|about-us|error|web/(?:index\\.html)?)$',
      file: CLIENT_PAGE,
      headers: headersOf('/index.html'),
    },
    // It lies with the gadget pages, and so comes before the others that are kept.
    { path: '^/gadget/poster_canvas\\.html$', headers: headersOf('/gadget/poster_canvas.html') },
    ...KEPT_PAGES.map((page) => ({
      path: `^(?:/web)?${page.replace('.', '\\.')}$`,
      file: `/web${page}`,
      headers: headersOf(page),
    })),
    // Gadget pages look for these where the desktop client has them.
    { path: '^/emoji/', file: '/web/emoji/', headers: headersOf('') },
    { path: '^/(?:web|gadget|page-assets)/', headers: headersOf('') },
    // QQ sends its users back to the bare domain; the page that waits for them is one of the site.
    {
      host: settings.serviceDomain,
      path: '^/thirdLogin/',
      location: `${settings.webHost.production}/thirdLogin/`,
      headers: {},
    },
  ]
}
