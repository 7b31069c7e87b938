import { execSync } from 'node:child_process'
import { existsSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import type { ServiceSettings } from '../../contract/service-settings'
import { root } from '../desktop/root'
import { NATIVE_PACKAGES } from './build'

interface LockedPackage {
  version: string
  license?: string
  dev?: boolean
  devOptional?: boolean
  /** Where it runs, if it is a program for one system. */
  os?: string[]
  dependencies?: Record<string, string>
  optionalDependencies?: Record<string, string>
}

const readLock = () =>
  JSON.parse(readFileSync(join(root, 'package-lock.json'), 'utf8')) as {
    packages: Record<string, LockedPackage>
  }

const inModules = (name: string) => `node_modules/${name}`

/** Installs beside the program what can't be bundled with it: the locked versions, for 32-bit Windows. */
export function installNativePackages(folder: string): void {
  const { packages, ...lock } = readLock()
  const names = new Set(NATIVE_PACKAGES)
  // This goes on to the names that are added meanwhile.
  for (const name of names) {
    const { dependencies, optionalDependencies } = packages[inModules(name)]!
    for (const needed of Object.keys({ ...dependencies, ...optionalDependencies })) names.add(needed)
  }
  const locked = Object.fromEntries([...names].map((name) => [inModules(name), packages[inModules(name)]!]))
  const dependencies = Object.fromEntries(
    NATIVE_PACKAGES.map((name) => [name, packages[inModules(name)]!.version]),
  )

  const about = join(folder, 'package.json')
  writeFileSync(about, JSON.stringify({ ...JSON.parse(readFileSync(about, 'utf8')), dependencies }))
  const lockOfRelease = join(folder, 'package-lock.json')
  writeFileSync(lockOfRelease, JSON.stringify({ ...lock, packages: { '': { dependencies }, ...locked } }))
  const command = 'npm ci --os=win32 --cpu=ia32 --ignore-scripts --loglevel=error'
  execSync(command, { cwd: folder, stdio: 'inherit' })
  rmSync(lockOfRelease)
}

/** The licence of every package that is part of the release in this folder. */
export function licenceTexts(release: string): string {
  return Object.entries(readLock().packages)
    .filter(([place, { dev, devOptional }]) => place && !dev && !devOptional)
    .map(([place, locked]) => ({ ...locked, place, folder: join(locked.os ? release : root, place) }))
    .filter(({ folder }) => existsSync(folder))
    .map(({ place, folder, version, license }) => {
      const texts = readdirSync(folder)
        .filter((file) => /^(?:licen[cs]e|copying|notice)/i.test(file))
        .map((file) => readFileSync(join(folder, file), 'utf8').trim())
      return [`${place.replace(/.*node_modules\//, '')} ${version}, ${license}`, ...texts].join('\n\n')
    })
    .join(`\n\n${'='.repeat(80)}\n\n`)
}

/** What a release needs beside its folder, for those who pack it. */
export const releaseReadme = ({ serviceDomain, webHost }: ServiceSettings) =>
  readFileSync(join(root, 'dev/run/release-readme.md'), 'utf8')
    .replace('ELECTRON_VERSION', readLock().packages[inModules('electron')]!.version)
    .replaceAll('SERVICE_DOMAIN', serviceDomain)
    .replaceAll('SITE_HOST', new URL(webHost.production).host)
