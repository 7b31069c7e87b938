import { readdirSync, readFileSync } from 'node:fs'
import { dirname, resolve } from 'node:path'
import { fileURLToPath } from 'node:url'
import qrCode from 'qrcode'
import { defineConfig, type Plugin } from 'vite'
import { SITE_FOLDERS } from './dev/run/page-folders.ts'
import { readSiteSettings } from './dev/run/site-settings.ts'
import { assemble, markupOf, nameSettings, SCRIPTS, STYLES } from './dev/run/web-pages.ts'
import { alias, compileVue } from './vite.pages.ts'

const here = (path: string) => fileURLToPath(new URL(path, import.meta.url))
const app = here('./app')
const settings = readSiteSettings(here('.'))

/** The code that phones scan to get the app: as a picture, and drawn with characters. */
const { size, data: dots } = qrCode.create(settings.appDownloadUrl, {}).modules
const rows = Array.from({ length: size }, (_row, y) => Array.from(dots.subarray(y * size, (y + 1) * size)))
const codePicture =
  `<svg xmlns="http://www.w3.org/2000/svg" viewBox="-2 -2 ${size + 4} ${size + 4}" shape-rendering="crispEdges">` +
  `<path fill="#fff" d="M-2-2h${size + 4}v${size + 4}H-2z"/><path d="` +
  rows.flatMap((row, y) => row.map((dot, x) => (dot ? `M${x} ${y}h1v1h-1z` : ''))).join('') +
  '"/></svg>'
const codeText = rows.map((row) => row.map((dot) => (dot ? '██' : '  ')).join('')).join('\n')

const define = { ...nameSettings(settings), APP_CODE: JSON.stringify(codeText) }
const common = { root: app, publicDir: false as const, resolve: { alias }, define }

const pages = SITE_FOLDERS.flatMap((folder) =>
  (readdirSync(`${app}/${folder}`, { recursive: true }) as string[])
    .map((name) => `${app}/${folder}/${name}`)
    // What others include is no page.
    .filter((file) => file.endsWith('.html') && readFileSync(file, 'utf8').startsWith('<!doctype')),
)

/** Files that pages name by their address. */
const files: Record<string, () => string | Uint8Array> = {
  'app-code.svg': () => codePicture,
  'favicon.ico': () => readFileSync(here('./static/ui/favicon.ico')),
  'share.jpg': () => readFileSync(`${app}/www/share.jpg`),
}

function sitePages(): Plugin {
  return {
    name: 'site-pages',
    transformIndexHtml: {
      order: 'pre',
      async handler(_html, { filename }) {
        const html = assemble(filename, app, define)
        // A phone shows the page at once, and not only when its script has come.
        const [tag, component] = /<markup src="([^"]+)"><\/markup>/.exec(html) ?? []
        if (!tag) return html
        const file = resolve(dirname(filename), component!)
        const markup = await markupOf(file, {}, settings, { ...common, plugins: [compileVue()] })
        return html.replace(tag, () => markup)
      },
    },
    generateBundle: {
      order: 'post',
      handler(_options, bundle) {
        for (const [fileName, read] of Object.entries(files)) {
          this.emitFile({ type: 'asset', fileName, source: read() })
        }
        for (const file of Object.values(bundle)) file.fileName = file.fileName.replace(/^www\//, '')
      },
    },
  }
}

export default defineConfig({
  ...common,
  plugins: [compileVue(), sitePages()],
  build: {
    outDir: here('./dist/site'),
    emptyOutDir: true,
    target: SCRIPTS,
    cssTarget: STYLES,
    rolldownOptions: { input: pages },
  },
})
