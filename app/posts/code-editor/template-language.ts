import { html } from '@codemirror/lang-html'
import { highlightingFor, indentService, Language, LanguageSupport, ParseContext } from '@codemirror/language'
import { Prec, RangeSetBuilder, type StateField, type Text } from '@codemirror/state'
import { Decoration, ViewPlugin, type EditorView } from '@codemirror/view'
import { Parser, TreeFragment, type Input } from '@lezer/common'
import { tags, type Tag } from '@lezer/highlight'
import type { TemplateSyntax } from './freemarker'
import { templateLines, type TemplateLines } from './template-lines'

/** The text as the HTML parser sees it: template code is blank. */
function withoutCode(input: Input, doc: Text, { lines }: TemplateLines): Input {
  function blank(text: string, from: number): string {
    const end = from + text.length
    let result = text
    for (let line = doc.lineAt(from); ; line = doc.line(line.number + 1)) {
      for (const code of lines[line.number - 1]!.code) {
        const start = Math.max(line.from + code.from - from, 0)
        const length = Math.min(line.from + code.to - from, text.length) - start
        if (length > 0) result = result.slice(0, start) + ' '.repeat(length) + result.slice(start + length)
      }
      if (line.to >= end || line.number === doc.lines) return result
    }
  }
  return {
    length: input.length,
    lineChunks: input.lineChunks,
    chunk: (from) => blank(input.chunk(from), from),
    read: (from, to) => blank(input.read(from, to), from),
  }
}

/** Parts of earlier trees that are still right: what is template code may have changed around a change, too. */
const withoutRange = (fragments: readonly TreeFragment[], { from, to }: TemplateLines) =>
  fragments.flatMap((part) => {
    const { tree, offset, openStart, openEnd } = part
    if (part.to <= from || part.from >= to) return part
    return [
      ...(part.from < from ? [new TreeFragment(part.from, from, tree, offset, openStart, true)] : []),
      ...(part.to > to ? [new TreeFragment(to, part.to, tree, offset, true, openEnd)] : []),
    ]
  })

const TAGS: Record<string, Tag> = {
  tag: tags.tagName,
  keyword: tags.keyword,
  comment: tags.comment,
  string: tags.string,
  operator: tags.operator,
  bracket: tags.bracket,
  number: tags.number,
  builtin: tags.standard(tags.variableName),
  attribute: tags.attributeName,
  'variable-2': tags.special(tags.variableName),
  'variable-3': tags.propertyName,
  error: tags.invalid,
}

/** Colours the template code on the screen. */
const codeColours = (field: StateField<TemplateLines>) => {
  function colour({ state, visibleRanges }: EditorView) {
    const { lines } = state.field(field)
    const marks = new RangeSetBuilder<Decoration>()
    let next = 1
    for (const { from, to } of visibleRanges) {
      // A long line may lie in several ranges.
      next = Math.max(next, state.doc.lineAt(from).number)
      for (const last = state.doc.lineAt(to).number; next <= last; next++) {
        const start = state.doc.line(next).from
        for (const code of lines[next - 1]!.code) {
          const look = code.style && highlightingFor(state, [TAGS[code.style]!])
          if (look) marks.add(start + code.from, start + code.to, Decoration.mark({ class: look }))
        }
      }
    }
    return marks.finish()
  }
  return ViewPlugin.define(
    (view) => ({
      marks: colour(view),
      update({ view, docChanged, viewportChanged }) {
        if (docChanged || viewportChanged) this.marks = colour(view)
      },
    }),
    { decorations: ({ marks }) => marks },
  )
}

/** The end of a directive is no closing tag of the HTML: it stands where the line before does. */
const directiveEnds = indentService.of((context, pos) => {
  const { from, text } = context.lineAt(pos)
  return from && /^\s*[<[]\/[#@]/.test(text) ? context.lineIndent(from - 1) : undefined
})

/**
 * HTML with template code in it. The HTML is read as if the code were blank, so that each may cut through the other.
 */
export function freemarkerMixed(syntax?: TemplateSyntax): LanguageSupport {
  const { language, support } = html()
  const field = templateLines(syntax)
  const parser = new (class extends Parser {
    createParse(...[input, fragments, ranges]: Parameters<Parser['createParse']>) {
      const state = ParseContext.get()?.state
      const template = state?.field(field, false)
      if (!state || !template) return language.parser.createParse(input, fragments, ranges)
      return language.parser.createParse(
        withoutCode(input, state.doc, template),
        withoutRange(fragments, template),
        ranges,
      )
    }
  })()
  return new LanguageSupport(new Language(language.data, parser, [], 'freemarkermixed'), [
    support,
    field,
    // Inside the colours of the HTML, as in an attribute's value.
    Prec.highest(codeColours(field)),
    directiveEnds,
  ])
}
