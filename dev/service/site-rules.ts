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

const AS_IT_IS = { 'x-content-type-options': 'nosniff' }
/** Pages name the files of their release, so a browser asks each time whether they have changed. */
const PAGE = { ...AS_IT_IS, 'cache-control': 'no-cache' }
/** What has a digest in its name never changes. */
const LASTING = { ...AS_IT_IS, 'cache-control': 'max-age=31536000, immutable' }
/** These pages load what counts their visits, and link channels show them. */
const SITE_PAGE = { ...PAGE, 'content-security-policy': "base-uri 'none'; object-src 'none'" }

/** The scripts that pages run only in a browser. */
const browserScripts = ({ webHost }: ServiceSettings): Record<string, string[]> => ({
  // The voice services' web SDKs work on the sound with scripts that they bring as texts.
  '/index.html': ['blob:'],
  // In a page from nowhere Safari 26.5 takes nothing for `'self'`.
  '/homepage-frame.html': Object.values(webHost).map((site) => `${site}/web/homepage-frame.js`),
})

/** QQ sends its users back to the bare domain; the page that waits for them is one of the site. */
function bareDomainRules({ serviceDomain, webHost: { production: site } }: ServiceSettings): SiteRule[] {
  if (new URL(site).host === serviceDomain) return []
  return [{ host: serviceDomain, path: '^/thirdLogin/', location: `${site}/thirdLogin/`, headers: {} }]
}

/**
 * How a host serves the client in a browser, beside the plain files of the site. Its one page answers at the addresses
 * of all its views, and its files are as well kept from each other as on the desktop.
 */
export function siteRules(settings: ServiceSettings): SiteRule[] {
  const scripts = browserScripts(settings)
  function pageHeaders(path: string) {
    const headers = fileHeaders(path, settings)
    const own = "script-src 'self'"
    const policy = headers['content-security-policy']!.replace(own, [own, ...(scripts[path] ?? [])].join(' '))
    return { ...headers, 'content-security-policy': policy, ...PAGE }
  }
  const clientFile = fileHeaders('', settings)
  const { 'content-security-policy': _policy, ...withoutPolicy } = clientFile
  return [
    ...bareDomainRules(settings),
    ...['/web', '/mobile', '/usercomment'].map((path) => ({
      path: `^${path}$`,
      location: `${path}/`,
      headers: {},
    })),
    {
      path: '^/(?:(?:channel|s|poap|article|bot|thirdLogin)/.+|channel|i|a|invite|about-us|error|web/(?:index\\.html)?)$',
      file: CLIENT_PAGE,
      headers: pageHeaders('/index.html'),
    },
    // It lies with the gadget pages, and so comes before the others that are kept.
    { path: '^/gadget/poster_canvas\\.html$', headers: pageHeaders('/gadget/poster_canvas.html') },
    ...KEPT_PAGES.map((page) => ({
      path: `^(?:/web)?${page.replace('.', '\\.')}$`,
      file: `/web${page}`,
      headers: pageHeaders(page),
    })),
    // Its name stays the same in every release.
    { path: '^/web/homepage-frame\\.js$', headers: { ...clientFile, ...PAGE } },
    // Gadget pages look for these where the desktop client has them.
    { path: '^/emoji/', file: '/web/emoji/', headers: { ...clientFile, ...AS_IT_IS } },
    // The page's policy holds for its scripts and styles; one of their own would only take room in browsers. Workers obey
    // the one that comes with them.
    {
      path: '^/(?:web/|page-)?assets/(?!\\w+-worker-).+-[\\w-]{8}\\.(?:js|css)$',
      headers: { ...withoutPolicy, ...LASTING },
    },
    { path: '^/(?:web/|page-)?assets/.+-[\\w-]{8}\\.\\w+$', headers: { ...clientFile, ...LASTING } },
    { path: '^/gadget/', headers: pageHeaders('') },
    { path: '^/web/', headers: { ...clientFile, ...AS_IT_IS } },
    { path: '^/(?:[\\w-]+\\.\\w+|(?:agreement|error|mobile|usercomment|writein)/.*)?$', headers: SITE_PAGE },
  ]
}
