import createLess from 'less/lib/less/index.js'

/** Reads no files and runs no plug-ins: it has nothing to load them with. */
const compiler = Object.assign(createLess({}, []), { PluginLoader: class {} })

/** Compiles a style sheet as it stands. */
export const compileSheet = async (source: string): Promise<string> => (await compiler.render(source)).css

/** Compiles the styles that an island's managers wrote, all below the homepage's wrapper. */
export async function compileStyles(source: string): Promise<string> {
  // On their own first: a stray brace must not end the rule that is put around them.
  await compiler.parse(source)
  return (await compiler.render(`.homepage-ssr{${source}\n}`)).css
}
