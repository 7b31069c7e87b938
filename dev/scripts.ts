import { readFileSync } from 'node:fs'
import { parse } from 'vue/compiler-sfc'

/** The script of a source file; that of a component stands on the lines that it has there. */
export function scriptOf(file: string): string {
  const source = readFileSync(file, 'utf8')
  if (!file.endsWith('.vue')) return source
  const { script, scriptSetup } = parse(source, { sourceMap: false }).descriptor
  let text = ''
  for (const part of [script, scriptSetup]) {
    if (part) text += '\n'.repeat(part.loc.start.line - text.split('\n').length) + part.content
  }
  return text
}
