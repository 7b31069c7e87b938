import type { StreamParser, StringStream } from '@codemirror/language'
import { tags } from '@lezer/highlight'

const DIRECTIVES = new Set(
  `assign attempt autoesc break case compress default else elseif escape fallback function flush ftl global if import
  include items list local lt macro nested noautoesc noescape noparse nt outputformat recover recurse return rt sep
  setting stop switch t visit`.split(/\s+/),
)
const SPECIAL_VARIABLE = new RegExp(
  `^(?:${`auto_esc caller_template_name current_template_name data_model error get_optional_template globals lang
  locale_object locale locals main_template_name main namespace node now output_encoding output_format template_name
  time_zone url_escaping_charset vars version`
    .split(/\s+/)
    .join('|')})(?!\\w)`,
)

/** What the token before was; the next one is read in its light. */
type Kind =
  | ''
  | 'attribute'
  | 'bracket'
  | 'builtin'
  | 'childVariable'
  | 'keyword'
  | 'number'
  | 'operator'
  | 'string'
  | 'tag'
  | 'tagEdge'
  | 'variable'
  | 'whitespace'

interface State {
  reader: 'outside' | 'template' | 'comment'
  /** The string that goes on in this line began with this quote. */
  quote: string
  last: Kind
  /** A directive, a macro call or an interpolation. */
  within: '' | 'tag' | 'macro' | 'echo'
  depth: number
  /** Reads templates as text until the directive ends. */
  isRaw: boolean
}

/** Names may be Chinese, as the columns of data tables are. */
const WORD = /^[\p{L}\p{N}_]+/u

export interface TemplateSyntax {
  /** 2 writes tags in square brackets. */
  tagSyntax?: 1 | 2
}

/**
 * The template language FreeMarker. What stands outside of template code has the style `outside`, or none when it
 * is empty.
 */
export function freemarker({ tagSyntax = 1 }: TemplateSyntax = {}, outside: string | null = null) {
  const [left, right] = tagSyntax === 2 ? '[]' : '<>'
  const comment = `${left}#--`
  const commentEnd = `--${right}`
  const starts = [`${left}#`, `${left}/#`, `${left}@`, `${left}/@`]
  const isAtTag = (stream: StringStream) => starts.some((start) => stream.match(start, false))

  const begin = (state: State, within: State['within']) =>
    Object.assign(state, { reader: 'template', within, last: 'tagEdge', depth: state.depth + 1 })

  function end(state: State) {
    state.depth = Math.max(0, state.depth - 1)
    if (!state.depth) state.reader = 'outside'
    Object.assign(state, { within: '', last: '' })
  }

  function readComment(stream: StringStream, state: State) {
    if (stream.skipTo(commentEnd)) {
      stream.match(commentEnd)
      state.reader = 'outside'
    } else stream.skipToEnd()
    return 'comment'
  }

  function beginTag(stream: StringStream, state: State) {
    const isMacro = /^.\/?@/.test(stream.string.slice(stream.pos))
    stream.next()
    begin(state, isMacro ? 'macro' : 'tag')
    return 'tag'
  }

  function readOutside(stream: StringStream, state: State) {
    if (state.isRaw ? stream.match(`${left}/#noparse`) : stream.match(`${left}#noparse`)) {
      state.isRaw = !state.isRaw
      stream.match(right!)
      return 'keyword'
    }
    if (!state.isRaw) {
      if (stream.match(comment)) {
        state.reader = 'comment'
        return readComment(stream, state)
      }
      if (isAtTag(stream)) return beginTag(stream, state)
      if (stream.match('${')) {
        begin(state, 'echo')
        return 'keyword'
      }
    }
    const rest = stream.string.slice(stream.pos + 1)
    const ends = state.isRaw ? [`${left}/#noparse`] : [...starts, '${']
    const places = ends.map((mark) => rest.indexOf(mark)).filter((place) => place >= 0)
    stream.pos = places.length ? stream.pos + 1 + Math.min(...places) : stream.string.length
    return outside
  }

  function readString(stream: StringStream, state: State) {
    const isClosed = stream.match(new RegExp(`^(?:[^\\\\${state.quote}]|\\\\.)*${state.quote}`))
    if (isClosed) state.quote = ''
    else stream.skipToEnd()
    state.last = 'string'
    return 'string'
  }

  /** Takes the word that follows, and says what it is. */
  function word(stream: StringStream, state: State, last: Kind, style: string) {
    stream.match(WORD)
    state.last = last
    return style
  }

  function readTemplate(stream: StringStream, state: State): string | null {
    if (stream.match(right!)) {
      end(state)
      return 'tag'
    }
    if (state.within === 'echo' && stream.match('}')) {
      end(state)
      return 'keyword'
    }
    if (isAtTag(stream)) return beginTag(stream, state)
    if (stream.match('${')) {
      begin(state, 'echo')
      return 'keyword'
    }
    return classify(stream.next()!, stream, state)
  }

  function classify(character: string, stream: StringStream, state: State): string | null {
    const { last, within } = state
    const become = (kind: Kind, style: string | null) => {
      state.last = kind
      return style
    }
    if (character === '.') {
      const isSpecial = within === 'echo' || last === 'whitespace' || last === 'operator'
      if (isSpecial && stream.match(SPECIAL_VARIABLE)) return become('variable', 'keyword')
      if (last === 'keyword') return word(stream, state, '', 'keyword')
      return become('childVariable', 'operator')
    }
    if (character === '"' || character === "'") {
      state.quote = character
      return readString(stream, state)
    }
    if ('+-*&%=<>!?:;,|'.includes(character)) {
      return become(character === '?' ? 'builtin' : 'operator', 'operator')
    }
    if ('[{('.includes(character)) return become('bracket', 'bracket')
    if (']})'.includes(character)) return become('variable', 'bracket')
    if (character === '/') return become('tagEdge', 'tag')
    if (character === '@' && within === 'macro') return word(stream, state, 'keyword', 'keyword')
    if (/\d/.test(character)) {
      stream.match(/^x?\d*/i)
      return become('number', 'number')
    }
    if (/\s/.test(character)) {
      stream.eatSpace()
      return become('whitespace', null)
    }
    const text = character + ((stream.match(WORD, false) as RegExpMatchArray | null)?.[0] ?? '')
    if (within === 'tag' && last === 'whitespace' && /^(?:as|in|using|[gl]te?)$/.test(text)) {
      return word(stream, state, 'operator', /^[gl]/.test(text) ? 'operator' : 'keyword')
    }
    const isWord = WORD.test(text)
    if (isWord && last === 'builtin') return word(stream, state, 'variable', 'builtin')
    if (isWord && (last === 'whitespace' || last === 'bracket')) {
      return within === 'macro'
        ? word(stream, state, 'attribute', 'attribute')
        : word(stream, state, 'variable', 'variable-2')
    }
    if (isWord && last === 'operator') return word(stream, state, 'variable', 'variable-2')
    if (isWord && last === 'childVariable') return word(stream, state, 'variable', 'variable-3')
    if (isWord && last === 'string') return word(stream, state, 'attribute', 'attribute')
    if (isWord && last === 'tagEdge' && within === 'echo')
      return word(stream, state, 'variable', 'variable-2')
    if (within === 'tag' && character === '#' && DIRECTIVES.has(text.slice(1))) {
      return word(stream, state, 'keyword', 'keyword')
    }
    return become('tag', 'error')
  }

  return {
    name: 'freemarker',
    startState: (): State => ({
      reader: 'outside',
      quote: '',
      last: '',
      within: '',
      depth: 0,
      isRaw: false,
    }),
    copyState: (state) => ({ ...state }),
    token(stream, state) {
      if (state.quote) return readString(stream, state)
      if (state.reader === 'comment') return readComment(stream, state)
      return state.reader === 'outside' ? readOutside(stream, state) : readTemplate(stream, state)
    },
    tokenTable: { 'variable-3': tags.propertyName, outside: tags.content },
  } satisfies StreamParser<State>
}
