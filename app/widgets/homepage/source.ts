import { sanitiseMarkup } from '@/core/sanitise'

/** Sections and small texts, from which the service builds its pages. */
const PAGE_TAGS = 'article aside dd dl dt footer header i label main mark nav small time'.split(' ')

/** The markup of an island's homepage without anything that could act in the client. */
export const homepageMarkup = (html: string): string =>
  sanitiseMarkup(html.replace(/<body/i, '<div').replace(/<\/body>/i, '</div>'), { ADD_TAGS: PAGE_TAGS })

/** A compiler that reads no files and runs no plug-ins: it has nothing to load them with. */
async function loadCompiler() {
  const { default: createLess } = await import('less/lib/less/index.js')
  return Object.assign(createLess({}, []), { PluginLoader: class {} })
}

/** The style sheet of an island's homepage, all below its wrapper; empty when the styles don't compile. */
export async function homepageStyles(css: string): Promise<string> {
  const source = css.replace(/<style[^>]*>/i, '').replace(/<\/style>/i, '')
  if (!source.trim()) return ''
  try {
    const compiler = await loadCompiler()
    // On their own first: a stray brace must not end the rule that is put around them.
    await compiler.parse(source)
    return (await compiler.render(`.homepage-ssr{${source}\n}`)).css
  } catch (error) {
    console.warn('the styles of the homepage do not compile', error)
    return ''
  }
}
