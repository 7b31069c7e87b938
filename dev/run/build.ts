import { createHash } from 'node:crypto'
import { existsSync, mkdirSync, readdirSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs'
import { join, relative, resolve } from 'node:path'
import type { BuildOptions, Plugin } from 'esbuild'
import type { Plugin as VitePlugin } from 'vite'
import { version } from '../../package.json'
import { defaultServiceSettings, type ServiceSettings } from '../../contract/service-settings'
import { root } from '../desktop/root'
import { PAGE_FOLDERS } from './page-folders'
import { settingsModule, SITE_SETTINGS } from './site-settings'
import { inTurn } from './turn.mjs'
import { builtOutsideFiles } from './web-voice'

/** Folders whose files are found by their names too. */
const FOLDERS = ['app', 'static']

const isSource = (file: string) => /\.\w+$/.test(file) && !file.endsWith('.test.ts')
const filesIn = (folder: string) =>
  (readdirSync(join(root, folder), { recursive: true }) as string[])
    .filter(isSource)
    .sort()
    .map((file) => join(folder, file))

/** Changes whenever one of these files does. What changed after the given time counts as changed since. */
function fingerprint(sources: string[], until = Infinity): string {
  const stateOf = (file: string) => {
    const { mtimeMs = Infinity, size } = statSync(resolve(root, file), { throwIfNoEntry: false }) ?? {}
    return Math.floor(mtimeMs) > until ? '' : `${file} ${mtimeMs} ${size}`
  }
  const named = FOLDERS.flatMap(filesIn)
  // Bundlers tell which scripts they have read, but not all that pages and styles name.
  const others = named.filter((file) => !/\.(?:ts|vue)$/.test(file))
  const states = [...others, ...sources, 'package-lock.json', 'dev/run/build.ts'].map(stateOf)
  return createHash('sha1')
    .update([process.env.KIVO_RELEASE, ...named, ...states].join('\n'))
    .digest('hex')
}

const stampOf = (part: string) => join(root, '.cache', `${part}.built.json`)

/** Clears `dist`, which also holds parts of earlier builds, and has everything in it built anew. */
export function clearBuild(): void {
  for (const part of ['desktop', 'ui', 'web', 'pages', 'site']) rmSync(stampOf(part), { force: true })
  rmSync(join(root, 'dist'), { recursive: true, force: true })
}

/** Builds a part, and learns its sources from that, unless these are as they were at its last build. */
const whenChanged = (part: string, buildPart: () => Promise<string[]>): Promise<void> =>
  inTurn(part, async () => {
    const stamp = stampOf(part)
    if (existsSync(stamp)) {
      const last = JSON.parse(readFileSync(stamp, 'utf8')) as { sources: string[]; state: string }
      if (fingerprint(last.sources) === last.state) return
    }
    const start = Date.now()
    // Paths from here, so that a copy of this folder watches its own files.
    const read = (await buildPart()).map((file) => relative(root, resolve(root, file.replace(/\?.*/, ''))))
    const sources = [...new Set(read)].filter(
      (file) => !file.includes('node_modules') && existsSync(resolve(root, file)),
    )
    writeFileSync(stamp, JSON.stringify({ sources, state: fingerprint(sources, start) }))
  })

/** Gives the files that went into the bundle. */
async function bundle(entry: string, outfile: string, options: BuildOptions): Promise<string[]> {
  const { build } = await import('esbuild')
  const { metafile } = await build({
    absWorkingDir: root,
    metafile: true,
    entryPoints: [entry],
    outfile,
    bundle: true,
    platform: 'node',
    target: 'node20',
    logLevel: 'silent',
    sourcemap: 'linked',
    ...options,
  })
  return Object.keys(metafile!.inputs)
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

const bundleAll = async (bundles: Promise<string[]>[]) => (await Promise.all(bundles)).flat()

/** The host process with the stand-in window, and the preload script. */
export const buildHost = () =>
  whenChanged('desktop', () =>
    bundleAll([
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

/** A script of the project that runs in Node. It may use the client's modules, which ask how they were built. */
export const bundleScript = (entry: string, outfile: string) =>
  bundle(entry, outfile, {
    ...moduleOptions,
    packages: 'external',
    banner: undefined,
    define: { 'import.meta.env': '{}' },
  })

/** The package that plays the page in unit tests, as one file: every test file loads it anew. */
export const buildPageGlobals = () =>
  whenChanged('page-globals', () =>
    bundle('happy-dom', '.cache/page-globals.cjs', { format: 'cjs', sourcemap: false }),
  )

/** The stand-in for the service. */
export const buildService = () =>
  whenChanged('service', () =>
    bundleAll(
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

/** Notes what Vite reads for a build. */
const noteSources = (sources: string[]): VitePlugin => ({
  name: 'note-sources',
  configResolved: ({ configFileDependencies }) => void sources.push(...configFileDependencies),
  buildEnd() {
    sources.push(...this.getModuleIds())
  },
})

/**
 * Builds with Vite one part of the interface, and clears its folders of what no build has written for a day. `sources`
 * are those that Vite doesn't tell.
 */
const buildPart = (part: string, config: string, sources: string[], folders: string[]) =>
  whenChanged(part, async () => {
    const { build } = await import('vite')
    const read = [...sources]
    await build({ configFile: join(root, config), logLevel: 'error', plugins: [noteSources(read)] })
    for (const folder of folders) removeOldParts(join(UI_FOLDER, folder))
    return read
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
  try {
    await Promise.all([
      buildPart('ui', 'vite.config.ts', [SITE_SETTINGS], ['assets']),
      buildPart('web', 'vite.web.ts', [SITE_SETTINGS], ['../web/assets']),
      buildPart('pages', 'vite.pages.ts', [SITE_SETTINGS], ['page-assets', ...PAGE_FOLDERS]),
      // Its scripts are put into the pages as text.
      buildPart('site', 'vite.site.ts', [SITE_SETTINGS, ...filesIn('app')], []),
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
