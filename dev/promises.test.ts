import { spawnSync } from 'node:child_process'
import { mkdirSync, readdirSync, rmSync, writeFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { expect, it } from 'vitest'
import { scriptOf } from './scripts'

/** The linter knows the types in `.ts` files only, so it reads the scripts of components from here. */
const SCRIPTS = '.cache/scripts'

const rules = {
  plugins: ['typescript'],
  categories: { correctness: 'off' },
  rules: {
    'typescript/no-floating-promises': 'error',
    'typescript/no-misused-promises': ['error', { checksVoidReturn: false }],
    // Without it the failure passes by the `catch` that stands around the call.
    'typescript/return-await': ['error', 'in-try-catch'],
  },
}
const FOLDERS = ['app', 'background', 'contract', 'dev', 'e2e']
/** Puts both folders one above the other: a script stands where its component does. */
const types = {
  extends: '../../tsconfig.json',
  compilerOptions: {
    rootDirs: ['.', '../..'],
    paths: { '@/*': ['./app/*', '../../app/*'], '@contract/*': ['../../contract/*'] },
  },
  include: ['app', ...FOLDERS.map((folder) => `../../${folder}`)],
  exclude: [],
}

function write(name: string, text: string) {
  const file = join(SCRIPTS, name)
  mkdirSync(dirname(file), { recursive: true })
  writeFileSync(file, text)
}

it('waits for every promise, or says with `void` that it need not', () => {
  rmSync(SCRIPTS, { recursive: true, force: true })
  for (const file of readdirSync('app', { recursive: true }) as string[])
    if (file.endsWith('.vue')) write(`app/${file}.ts`, scriptOf(join('app', file)))
  write('rules.json', JSON.stringify(rules))
  write('tsconfig.json', JSON.stringify(types))

  const settings = ['-c', `${SCRIPTS}/rules.json`, '--tsconfig', `${SCRIPTS}/tsconfig.json`]
  const files = ['--no-ignore=vcs', '--ignore-pattern=**/*.js', `${SCRIPTS}/app`, ...FOLDERS]
  const { stdout, status } = spawnSync(
    process.execPath,
    ['node_modules/oxlint/bin/oxlint', '--type-aware', '--format=unix', ...settings, ...files],
    { encoding: 'utf8' },
  )
  const faults = stdout.replaceAll(/^.*scripts.(app.*\.vue)\.ts/gm, '$1')
  expect({ faults, status }).toEqual({ faults: '', status: 0 })
}, 600_000)
