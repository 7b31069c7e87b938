import { defaultServiceSettings } from './service-settings'

type Tree = Record<string, unknown>

const isTree = (value: unknown): value is Tree =>
  typeof value === 'object' && value !== null && !Array.isArray(value)

/** What is wrong with the settings for a release: each that is missing, unprotected or known to every developer. */
export function settingsFaults(
  given: unknown,
  wanted: unknown = defaultServiceSettings,
  name = '',
): string[] {
  if (isTree(wanted)) {
    return Object.entries(wanted).flatMap(([key, value]) =>
      settingsFaults(isTree(given) ? given[key] : undefined, value, name ? `${name}.${key}` : key),
    )
  }
  if (typeof given !== typeof wanted || Array.isArray(given) !== Array.isArray(wanted)) {
    return [`${name} is missing`]
  }
  if (name === 'updateKey' && given === wanted) return [`${name} is the key of the development service`]
  return JSON.stringify(given).includes('http://') ? [`${name} is not reached over https`] : []
}
