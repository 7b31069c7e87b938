import { createHash } from 'node:crypto'
import { existsSync, mkdirSync, readdirSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import type { BuildOptions, Plugin } from 'esbuild'
import { version } from '../../package.json'
import { defaultServiceSettings, type ServiceSettings } from '../../contract/service-settings'
import { root } from '../desktop/root'
import { PAGE_FOLDERS, SITE_FOLDERS } from './page-folders'
import { settingsModule, SITE_SETTINGS } from './site-settings'
import { builtOutsideFiles } from './web-voice'

const isSource = (file: string) => !file.endsWith('.test.ts')

/** Changes whenever a file below these folders does. */
function fingerprint(sources: string[]): string {
  const hash = createHash('sha1').update(process.env.KIVO_RELEASE ?? '')
  for (const source of sources) {
    const path = join(root, source)
    if (!existsSync(path)) continue
    const files = statSync(path).isDirectory() ? (readdirSync(path, { recursive: true }) as string[]) : ['']
    for (const file of files.filter(isSource).sort()) {
      const { mtimeMs, size } = statSync(join(path, file))
      hash.update(`${source}/${file} ${mtimeMs} ${size}\n`)
    }
  }
  return hash.digest('hex')
}

const stampOf = (part: string) => join(root, '.cache', `${part}.built`)

/** Clears `dist`, which also holds parts of earlier builds, and has everything in it built anew. */
export function clearBuild(): void {
  for (const part of ['desktop', 'ui', 'web', 'pages', 'site']) rmSync(stampOf(part), { force: true })
  rmSync(join(root, 'dist'), { recursive: true, force: true })
}

/** Builds a part unless its sources are those of the last build that succeeded. */
async function whenChanged(
  part: string,
  sources: string[],
  buildPart: () => Promise<unknown>,
): Promise<void> {
  const stamp = stampOf(part)
  const current = fingerprint([...sources, 'package-lock.json', 'dev/run/build.ts'])
  if (existsSync(stamp) && readFileSync(stamp, 'utf8') === current) return
  await buildPart()
  mkdirSync(join(root, '.cache'), { recursive: true })
  writeFileSync(stamp, current)
}

async function bundle(entry: string, outfile: string, options: BuildOptions): Promise<void> {
  const { build } = await import('esbuild')
  await build({
    absWorkingDir: root,
    entryPoints: [entry],
    outfile,
    bundle: true,
    platform: 'node',
    target: 'node20',
    logLevel: 'silent',
    sourcemap: 'linked',
    ...options,
  })
}

/** Packages of the host that bring programs of their own, and so can't be bundled. */
export const NATIVE_PACKAGES = ['koffi']

const moduleOptions: BuildOptions = {
  format: 'esm',
  external: [...NATIVE_PACKAGES, 'playwright-core'],
  // Older packages in the bundle still call `require`.
  banner: {
    js: "import * as nodeModule from 'node:module'; const require = nodeModule.createRequire(import.meta.url);",
  },
}

/** The host process with the stand-in window, and the preload script. */
export const buildHost = () =>
  whenChanged('desktop', ['background', 'contract', 'dev/desktop', 'dev/voice'], () =>
    Promise.all([
      bundle('dev/desktop/main.ts', '.cache/desktop/main.js', {
        ...moduleOptions,
        alias: { electron: join(root, 'dev/desktop/electron.ts') },
      }),
      bundle('dev/desktop/package.ts', '.cache/desktop/electron.js', moduleOptions),
      bundle('background/preload.ts', 'dist/preload.cjs', {
        format: 'cjs',
        external: ['electron'],
        sourcemap: false,
      }),
      bundle('dev/voice/sdk.ts', '.cache/desktop/voice-sdk.js', {
        platform: 'browser',
        target: 'chrome140',
        globalName: 'voiceSdk',
        sourcemap: false,
      }),
    ]),
  )

/** Has the host process know these settings, and none of the development service. */
const hostSettings = (settings: ServiceSettings): Plugin => ({
  name: 'service-settings',
  setup: ({ onLoad }) =>
    onLoad({ filter: /contract.service-settings\.ts$/ }, () => ({ contents: settingsModule(settings) })),
})

/** The host process for Electron's own program, which takes `dist` as the application's folder. */
export async function buildForElectron(
  settings = defaultServiceSettings,
  folder = join(root, 'dist'),
): Promise<void> {
  const about = { name: 'Kivo', version, type: 'module', main: 'main.js' }
  writeFileSync(join(folder, 'package.json'), JSON.stringify(about))
  await bundle('background/main.ts', join(folder, 'main.js'), {
    ...moduleOptions,
    external: [...NATIVE_PACKAGES, 'electron'],
    plugins: [hostSettings(settings)],
    sourcemap: false,
  })
}

/** A script of the project that runs in Node. */
export const bundleScript = (entry: string, outfile: string) =>
  bundle(entry, outfile, { ...moduleOptions, packages: 'external', banner: undefined })

/** The package that plays the page in unit tests, as one file: every test file loads it anew. */
export const buildPageGlobals = () =>
  whenChanged('page-globals', [], () =>
    bundle('happy-dom', '.cache/page-globals.cjs', { format: 'cjs', sourcemap: false }),
  )

/** The stand-in for the service. */
export const buildService = () =>
  whenChanged('service', ['dev/service', 'contract'], () =>
    Promise.all(
      ['index', 'main'].map((name) =>
        bundle(`dev/service/${name}.ts`, `.cache/service/${name}.js`, moduleOptions),
      ),
    ),
  )

const UI_FOLDER = join(root, 'dist/ui')
const DAY_MS = 86_400_000

/** A client that runs meanwhile still loads parts of the build that it started with, so these stay for a day. */
function removeOldParts(folder: string): void {
  if (!existsSync(folder)) return
  for (const name of readdirSync(folder)) {
    const file = join(folder, name)
    if (Date.now() - statSync(file).mtimeMs > DAY_MS) rmSync(file)
  }
}

const clientConfig = join(root, 'vite.config.ts')
const inApp = (names: string[]) => names.map((name) => `app/${name}`)

/** Builds with Vite one part of the interface, and clears its folders of what no build has written for a day. */
const buildPart = (part: string, config: string, sources: string[], folders: string[]) =>
  whenChanged(part, ['contract', 'vite.config.ts', 'vite.pages.ts', ...sources], async () => {
    const { build } = await import('vite')
    await build({ configFile: join(root, config), logLevel: 'error' })
    for (const folder of folders) removeOldParts(join(UI_FOLDER, folder))
  })

/** In development the client comes from the stand-in window's address too. */
function siteSettings(): ServiceSettings {
  const { site, ...others } = defaultServiceSettings
  const handOverOrigins = [...site.handOverOrigins, 'http://app.localhost']
  return {
    ...others,
    site: { ...site, handOverOrigins },
    outsideFiles: builtOutsideFiles(),
    ...JSON.parse(process.env.KIVO_SETTINGS || '{}'),
  }
}

/** Leaves the settings for the build of the site; unchanged ones are no reason to build it again. */
function leaveSiteSettings(settings: ServiceSettings): void {
  const file = join(root, SITE_SETTINGS)
  const text = JSON.stringify(settings)
  if (existsSync(file) && readFileSync(file, 'utf8') === text) return
  mkdirSync(join(root, '.cache'), { recursive: true })
  writeFileSync(file, text)
}

/**
 * The interface, as the `app` scheme serves it: the client, and the web pages beside it. The web site and the client in a
 * browser, which are built with it, know only the service of the given settings.
 */
export async function buildUi(settings = siteSettings()): Promise<void> {
  leaveSiteSettings(settings)
  // The test runner has set its own, with which the frameworks' development builds would go in.
  const { NODE_ENV } = process.env
  process.env.NODE_ENV = 'production'
  const elsewhere = [...PAGE_FOLDERS, ...SITE_FOLDERS]
  const ofClient = inApp(readdirSync(join(root, 'app')).filter((name) => !elsewhere.includes(name)))
  const ofPages = inApp([
    'core',
    'theme',
    'page.html',
    'widgets/icons',
    'widgets/icons.ts',
    'widgets/directives',
    ...PAGE_FOLDERS,
  ])
  const ofSite = inApp([
    'core',
    'theme',
    'gadget/runtime/utils',
    'widgets/Drawing.vue',
    'widgets/icons',
    ...SITE_FOLDERS,
  ])
  const web = ['dev/run/web-pages.ts', SITE_SETTINGS]
  const client = ['static/ui', ...web, ...ofClient]
  try {
    await Promise.all([
      buildPart('ui', 'vite.config.ts', client, ['assets']),
      buildPart('web', 'vite.web.ts', ['vite.web.ts', 'package.json', ...client], ['../web/assets']),
      buildPart('pages', 'vite.pages.ts', [...web, ...ofPages], ['page-assets', ...PAGE_FOLDERS]),
      buildPart('site', 'vite.site.ts', ['vite.site.ts', ...web, ...ofSite], []),
    ])
  } finally {
    if (NODE_ENV === undefined) delete process.env.NODE_ENV
    else process.env.NODE_ENV = NODE_ENV
  }
}

/** Serves the interface as its sources are, and renews it in the window when they change. */
export async function serveUi(): Promise<string> {
  const { createServer } = await import('vite')
  const server = await createServer({ configFile: clientConfig, server: { host: '127.0.0.1', port: 24800 } })
  await server.listen()
  return server.resolvedUrls!.local[0]
}
