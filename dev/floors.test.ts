import { existsSync, readdirSync, readFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { expect, it } from 'vitest'
import { PAGES as FRAMED } from '@/shell/gadget-frame/address'
import { CATALOGUE } from './service/endpoints/gadgets'

const SUBJECTS = [
  'sign-in',
  'popups',
  'voice',
  'islands',
  'messaging',
  'posts',
  'profiles',
  'settings',
  'island-admin',
  'resources',
  'medals',
]

const belowSubjects = ['contract', 'app/theme', 'app/core', 'app/widgets']
const belowPages = [
  'contract',
  'app/theme',
  'app/core',
  // Beside `core` these are the client's only parts that know nothing of it.
  'app/widgets/icons',
  'app/widgets/directives/input-number',
  'app/widgets/directives/nick-color',
  'app/widgets/ZuTabs.vue',
  'app/widgets/channel-icon',
  'app/widgets/sortable',
]

/** What the files of each folder may import, beside those of the same folder. */
const FLOORS: Record<string, string[]> = {
  contract: [],
  background: ['contract'],
  'app/theme': [],
  'app/core': ['contract'],
  'app/widgets': ['contract', 'app/theme', 'app/core'],
  ...Object.fromEntries(SUBJECTS.map((subject) => [`app/${subject}`, belowSubjects])),
  'app/shell': [...belowSubjects, ...SUBJECTS.map((subject) => `app/${subject}`), 'package.json'],
  'app/gadget/runtime': belowPages,
  'app/gadget/kit': [...belowPages, 'app/gadget/runtime'],
  'app/gadget/shared': [...belowPages, 'app/gadget/runtime', 'app/gadget/kit'],
  'app/gadget/*': [...belowPages, 'app/gadget/runtime', 'app/gadget/kit', 'app/gadget/shared'],
  'app/www': belowPages,
  'app/usercomment': [...belowPages, 'app/www'],
  'app/mobile': [...belowPages, 'app/www', 'app/widgets/Drawing.vue', 'app/gadget/runtime/utils/times'],
  'app/writein': [...belowPages, 'app/www'],
  dev: ['contract', 'background', 'app', 'package.json'],
  e2e: ['contract', 'background', 'app', 'dev'],
}

/** Pages beside the client have neither its store nor its bus nor its popups, not even by way of another module. */
const CLIENT_ONLY = ['app/core/store', 'app/core/bus', 'app/core/popups/openers']
const PAGES = ['app/gadget', 'app/www', 'app/usercomment', 'app/mobile', 'app/writein']

interface Import {
  target: string
  isType: boolean
}

/** The project's own files that a source imports, as paths from the project's folder. */
function importsOf(file: string, source: string): Import[] {
  const statements =
    /\b(?:import|export)\s+(type\s+)?[\w$*{},\s]+?\s+from\s+['"]([^'"]+)['"]|\bimport\s*\(?\s*['"]([^'"]+)['"]/g
  return [...source.matchAll(statements)].flatMap(([, type, named, bare]) => {
    const path = (named ?? bare ?? '').replace(/^@contract\//, '/contract/').replace(/^@\//, '/app/')
    if (!/^[./]/.test(path)) return []
    const target = path.startsWith('/') ? path.slice(1) : join(dirname(file), path)
    return [{ target: target.replaceAll('\\', '/'), isType: Boolean(type) }]
  })
}

const isIn = (path: string, folder: string) => path === folder || path.startsWith(`${folder}/`)

function floorOf(file: string): string {
  const named = Object.keys(FLOORS).find((floor) => isIn(file, floor))
  return named ?? file.split('/').slice(0, 3).join('/')
}

const SUFFIXES = ['', '.ts', '.vue', '/index.ts']
const readModule = (path: string) => {
  const file = SUFFIXES.map((suffix) => path + suffix).find(
    (name) => /\.(?:ts|vue)$/.test(name) && existsSync(name),
  )
  return file ? { file, source: readFileSync(file, 'utf8') } : undefined
}

const reached = new Map<string, string | undefined>()

/** The part of the client that a module pulls in when it runs, if there is one. */
function clientPartBehind(path: string): string | undefined {
  if (reached.has(path)) return reached.get(path)
  reached.set(path, undefined)
  const found = readModule(path)
  const part =
    CLIENT_ONLY.find((one) => isIn(path, one)) ??
    importsOf(found?.file ?? '', found?.source ?? '')
      .filter(({ isType }) => !isType)
      .map(({ target }) => clientPartBehind(target))
      .find(Boolean)
  reached.set(path, part)
  return part
}

/** What is wrong with the imports of a file. */
function faultsOf(file: string, source: string): string[] {
  const floor = floorOf(file)
  const isPage = PAGES.some((folder) => isIn(file, folder))
  const allowed = FLOORS[floor] ?? FLOORS['app/gadget/*']!
  return importsOf(file, source).flatMap(({ target, isType }) => {
    if (isIn(target, floor)) return []
    if (!allowed.some((lower) => isIn(target, lower))) return [`${file} imports ${target}`]
    const part = isPage && !isType ? clientPartBehind(target) : undefined
    return part ? [`${file} imports ${target}, and with it ${part}`] : []
  })
}

it.each([
  ['app/settings/sound/Devices.vue', "import { x } from '../voice/a'", []],
  ['app/settings/sound/Devices.vue', "import type { X } from '@/voice'", ['app/voice']],
  ['app/settings/Menu.vue', "const x = () => import('../shell/router')", ['app/shell/router']],
  ['app/core/requests/http.ts', "export * from '../../widgets/Tip.vue'", ['app/widgets/Tip.vue']],
  ['background/window.ts', "import '../dev/desktop/main'", ['dev/desktop/main']],
  ['app/gadget/mall/api.ts', "import { x } from '../lottery/api'", ['app/gadget/lottery/api']],
  ['app/gadget/mall/api.ts', "import type { X } from '@/core/store'", []],
  [
    'app/gadget/mall/api.ts',
    "import {\n  x,\n} from '@/core/store'",
    ['app/core/store, and with it app/core/store'],
  ],
])('tells a wrong import from a right one: %s, %s', (file, source, wrong) => {
  expect(faultsOf(file, source)).toEqual(wrong.map((target) => `${file} imports ${target}`))
})

const files = ['contract', 'background', 'app', 'dev', 'e2e'].flatMap((folder) =>
  (readdirSync(folder, { recursive: true }) as string[]).map(
    (file) => `${folder}/${file.replaceAll('\\', '/')}`,
  ),
)
const sources = files.filter((file) => /\.(?:ts|vue)$/.test(file) && !file.endsWith('.test.ts'))

it('lets imports go down only', () => {
  expect(sources.length).toBeGreaterThan(300)
  expect(sources.flatMap((file) => faultsOf(file, readFileSync(file, 'utf8')))).toEqual([])
})

it('has gadget pages take from `runtime` what that has, since some of it is another thing in `core`', () => {
  const inRuntime = (file: string) => file.startsWith('app/gadget/runtime/')
  const exported = sources.filter(inRuntime).flatMap((file) => {
    const source = readFileSync(file, 'utf8')
    const declared = source.matchAll(/^export (?:async )?(?:const|function|class|interface|type) (\w+)/gm)
    const passedOn = source.matchAll(/^export (?:type )?\{([^}]*)\}/gm)
    return [
      ...[...declared].map(([, name]) => name!),
      ...[...passedOn].flatMap(([, names]) => names!.match(/\w+(?=\s*(?:,|$))/g) ?? []),
    ]
  })
  const known = new Set(exported)
  const faults = sources
    .filter((file) => file.startsWith('app/gadget/') && !inRuntime(file))
    .flatMap((file) =>
      [...readFileSync(file, 'utf8').matchAll(/^import (?:type )?\{([^}]*)\} from '@\/core\//gm)]
        .flatMap(([, names]) => names!.match(/(?<!as )\b(?!type |as )\w+/g) ?? [])
        .filter((name) => known.has(name))
        .map((name) => `${file} imports ${name}`),
    )
  expect(known.size).toBeGreaterThan(300)
  expect(faults).toEqual([])
})

it('has components listen by `useListener`, which also stops', () => {
  // These listen only while their view shows.
  const others = sources.filter(
    (file) => file.endsWith('.vue') && !/(RowWindow|OverlayScrollbar)\.vue$/.test(file),
  )
  expect(others.filter((file) => readFileSync(file, 'utf8').includes('addEventListener'))).toEqual([])
})

it('has components listen to a bus by `useBus`, which also stops', () => {
  const others = sources.filter(
    (file) => /\.vue$|\/use-[^/]*\.ts$/.test(file) && !file.endsWith('/KiFrame.vue'),
  )
  expect(others.filter((file) => readFileSync(file, 'utf8').includes('$on('))).toEqual([])
})

it('asks the user only for an answer that counts', () => {
  const isAskedInVain = /^\s*await (?:isSure|ask|askDangerous|showModal)\(/m
  const asking = sources.filter((file) => file.startsWith('app/'))
  expect(asking.filter((file) => isAskedInVain.test(readFileSync(file, 'utf8')))).toEqual([])
})

/** Pages that are opened by others than the client. */
const UNFRAMED = ['poster_canvas', 'url_redirect', 'url_redirect_login']

it('has the client and the local service offer every gadget page', () => {
  const names = sources.flatMap((file) => /^app\/gadget\/(\w+)\/page\.ts$/.exec(file)?.[1] ?? [])
  const pages = names.filter((name) => !UNFRAMED.includes(name))
  expect([...FRAMED].sort()).toEqual(pages.sort())
  expect(CATALOGUE.map(({ page }) => page).sort()).toEqual(pages)
})

it('has pictures that load late say so before they name their address, or they load at once', () => {
  const isLate = /<img\b(?:[^>"]|"[^"]*")*\s:?src="(?:[^>"]|"[^"]*")*\sloading="lazy"/
  expect(sources.filter((file) => file.endsWith('.vue') && isLate.test(readFileSync(file, 'utf8')))).toEqual(
    [],
  )
})
