import { defaultServiceSettings } from './service-settings'

/** Its entries are called after the apps' hosts, which every service has of its own. */
const OF_OUTSIDE_APPS = 'outsideAppKeys'

type Tree = Record<string, unknown>

const isTree = (value: unknown): value is Tree =>
  typeof value === 'object' && value !== null && !Array.isArray(value)

const leaves = (value: unknown): unknown[] =>
  typeof value === 'object' && value !== null ? Object.values(value).flatMap(leaves) : [value]

/** How settings are called that hold keys. Everybody who has this repository knows those of the development service. */
const KEYS = /key|passphrase/i

/** Without one a browser would run whatever another maker's host sends. */
const DIGEST = /^sha(?:256|384|512)-[\w+/]+=*$/

/** What stands in the settings of development for the names that a real service has. */
const EXAMPLES = /\.example|示例/

/** A host alone: where the settings of development have one, the client itself puts something before it. */
const HOST = /^[\w-]+(?:\.[\w-]+)+(?::\d+)?$/

/** What is wrong with the settings for a release: each that is missing, unprotected, made up or known to every developer. */
export function settingsFaults(
  given: unknown,
  wanted: unknown = defaultServiceSettings,
  name = '',
): string[] {
  if (isTree(wanted) && name !== OF_OUTSIDE_APPS) {
    return Object.entries(wanted).flatMap(([key, value]) =>
      settingsFaults(isTree(given) ? given[key] : undefined, value, name ? `${name}.${key}` : key),
    )
  }
  if (typeof given !== typeof wanted || Array.isArray(given) !== Array.isArray(wanted)) {
    return [`${name} is missing`]
  }
  // An empty one turns off what it is for.
  const known = leaves(wanted).filter((key) => key !== '')
  if (KEYS.test(name) && leaves(given).some((key) => known.includes(key))) {
    return [`${name} is a key of the development service`]
  }
  if (name.endsWith('.integrity') && !DIGEST.test(String(given))) return [`${name} is no digest`]
  if (HOST.test(String(wanted)) && !HOST.test(String(given))) {
    return [`${name} has to be a host alone, without https:// or a path`]
  }
  const text = JSON.stringify(given)
  if (text.includes('http://')) return [`${name} is not reached over https`]
  return EXAMPLES.test(text) ? [`${name} is only an example`] : []
}
