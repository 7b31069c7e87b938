import { randomUUID } from 'node:crypto'
import { mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { dirname, join, resolve } from 'node:path'
import { pathToFileURL } from 'node:url'
import { buildSync } from 'esbuild'
import { build, type InlineConfig, type Plugin } from 'vite'
import type { ServiceSettings } from '../../contract/service-settings.ts'
import { settingsModule } from './site-settings.ts'

/** The pages run in the browsers of strangers, in-app browsers of older phones among them. */
export const SCRIPTS = 'es2020'
export const STYLES = ['chrome87', 'safari14']

export type Texts = Record<string, string>

/** What a page can name; the host of an outside app, whose key goes by it, may have a hyphen. */
const NAME = /^[a-z_$][\w$]*(?:\.[a-z_$][\w$]*)*$/i

/** Each setting by the name that pages give it, such as `SETTINGS.site.jobsUrl`. Only what they name gets into them. */
export function nameSettings(value: unknown, name = 'SETTINGS'): Texts {
  const isGroup = typeof value === 'object' && value !== null && !Array.isArray(value)
  if (!isGroup) return NAME.test(name) ? { [name]: JSON.stringify(value) } : {}
  return Object.assign(
    {},
    ...Object.entries(value).map(([key, part]) => nameSettings(part, `${name}.${key}`)),
  )
}

/** A small script or style sheet with all that it imports, for pages that can't wait for files of their own. */
function bundleText(file: string, app: string, define: Texts): string {
  const { outputFiles } = buildSync({
    entryPoints: [file],
    bundle: true,
    minify: true,
    write: false,
    charset: 'utf8',
    target: file.endsWith('.css') ? STYLES : SCRIPTS,
    alias: { '@': app },
    define,
  })
  return outputFiles[0]!.text.trim().replaceAll('</', '<\\/')
}
/** What is left of a script whose settings are empty. */
const NOTHING = /^(?:"use strict";)?\(\(\)=>\{\}\)\(\);$/

const escaped = (text: string) =>
  text.replaceAll('&', '&amp;').replaceAll('"', '&quot;').replaceAll('<', '&lt;')

/**
 * Puts together what a page's HTML names: `<include src="…" title="…">` another file, in which `{{ title }}` stands for
 * the attribute, `{{ SETTINGS.… }}` a setting, and `<script inline src="…">` or `<style inline src="…">` the text
 * itself.
 */
export function assemble(file: string, app: string, define: Texts, given: Texts = {}): string {
  const beside = (path: string) => resolve(dirname(file), path)
  return (
    readFileSync(file, 'utf8')
      .replaceAll(/\{\{ ([\w.]+) \}\}/g, (_mark, name: string) => {
        if (name in given) return given[name]!
        if (name in define) return escaped(String(JSON.parse(define[name]!)))
        throw new Error(`${file} names ${name}, which nobody knows`)
      })
      .replaceAll(/<include\s([^>]*?)\s*(?:\/>|>\s*<\/include>)/g, (_tag, list: string) => {
        const attributes = [...list.matchAll(/([\w-]+)="([^"]*)"/g)].map(([, name, value]) => [name, value])
        const { src, ...texts } = Object.fromEntries(attributes) as Texts
        const part = assemble(beside(src!), app, define, texts).trim()
        // A drawing that says nothing of itself is decoration.
        return /^<svg(?!.*\b(?:role|aria-hidden)=)/.test(part)
          ? part.replace('<svg', '<svg aria-hidden="true"')
          : part
      })
      .replaceAll(/<(script|style) inline src="([^"]+)"><\/\1>/g, (_tag, kind: string, src: string) => {
        const text = bundleText(beside(src), app, define)
        return NOTHING.test(text) ? '' : `<${kind}>${text}</${kind}>`
      })
      // What has no setting needs no tag.
      .replaceAll(/<(meta|script)\s[^>]*(?:content|src)=""[^>]*>(?:<\/script>)?/g, '')
  )
}

/** Modules that stand for those whose addresses end with their names. */
const standingFor = (name: string, modules: Record<string, string>): Plugin => ({
  name,
  enforce: 'pre',
  resolveId(id) {
    const found = Object.keys(modules).find((module) => id.endsWith(module))
    return found && `\0${found}`
  },
  load: (id) => modules[id.slice(1)],
})

/** Has the code of a build know these settings, and none of the development service. */
export const builtSettings = (settings: ServiceSettings): Plugin => ({
  ...standingFor('service-settings', {
    'contract/service-settings': settingsModule(settings),
  }),
  apply: 'build',
})

const CACHE = resolve(import.meta.dirname, '../../.cache/markup')
const ENTRY = 'virtual:markup'

/**
 * The markup of a component before any script has run, as a page can hold it until the component itself is there. Its
 * pictures have the addresses that a build with the same configuration gives them.
 */
export async function markupOf(
  component: string,
  props: Record<string, unknown>,
  settings: ServiceSettings,
  config: Pick<InlineConfig, 'root' | 'publicDir' | 'plugins' | 'resolve' | 'define'>,
): Promise<string> {
  const entry = `import { createSSRApp } from 'vue'
    import { createMemoryHistory, createRouter } from 'vue-router'
    import { renderToString } from 'vue/server-renderer'
    import component from ${JSON.stringify(component)}
    const routes = [{ path: '/:place(.*)', component }]
    const router = createRouter({ history: createMemoryHistory(), routes })
    export const render = (props) => renderToString(createSSRApp(component, props).use(router))`
  const built = await build({
    ...config,
    configFile: false,
    logLevel: 'error',
    plugins: [config.plugins, builtSettings(settings), standingFor('markup', { [ENTRY]: entry })],
    ssr: { noExternal: true },
    build: { ssr: true, write: false, rolldownOptions: { input: ENTRY, output: { codeSplitting: false } } },
  })
  const [chunk] = 'output' in built ? built.output : []
  if (chunk?.type !== 'chunk') throw new Error(`${component} gives no markup`)
  // Several builds make theirs at the same time.
  const file = join(CACHE, `${randomUUID()}.mjs`)
  mkdirSync(CACHE, { recursive: true })
  writeFileSync(file, chunk.code)
  const { render } = (await import(pathToFileURL(file).href)) as {
    render: (props: object) => Promise<string>
  }
  rmSync(file)
  return (await render(props)).replaceAll(/<!--.*?-->/gs, '')
}
