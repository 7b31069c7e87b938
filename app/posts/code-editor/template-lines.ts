import { StringStream } from '@codemirror/language'
import { StateField, type EditorState, type Text, type Transaction } from '@codemirror/state'
import { freemarker, type TemplateSyntax } from './freemarker'

const OUTSIDE = 'outside'

type Reader = ReturnType<typeof freemarker>
type State = ReturnType<Reader['startState']>

interface Token {
  from: number
  to: number
  style: string | null
}

interface Line {
  /** Where the reader stands as the line begins. */
  state: State
  /** What of the line is template code. */
  code: Token[]
}

export interface TemplateLines {
  lines: readonly Line[]
  /** The part of the text that the last change has made to be read anew. */
  from: number
  to: number
}

const isSame = (one: State, other: State) =>
  (Object.keys(one) as (keyof State)[]).every((name) => one[name] === other[name])

/** Reads the template code of a text line by line. After a change it reads on until all is as it was before. */
export function templateLines(syntax?: TemplateSyntax) {
  const reader = freemarker(syntax, OUTSIDE)

  /** Reads one line, and leaves the state as the next one finds it. */
  function readLine(text: string, state: State): Line {
    const line: Line = { state: reader.copyState(state), code: [] }
    const stream = new StringStream(text, 2, 2)
    while (!stream.eol()) {
      stream.start = stream.pos
      const style = reader.token(stream, state)
      if (style !== OUTSIDE) line.code.push({ from: stream.start, to: stream.pos, style })
    }
    return line
  }

  /** Reads from a line on, until `isDone` says that the rest is known. */
  function read(doc: Text, first: number, state: State, isDone: (number: number, state: State) => boolean) {
    const lines: Line[] = []
    let number = first
    for (; number <= doc.lines && !isDone(number, state); number++) {
      lines.push(readLine(doc.line(number).text, state))
    }
    return { lines, next: number }
  }

  function create({ doc }: EditorState): TemplateLines {
    const { lines } = read(doc, 1, reader.startState(), () => false)
    return { lines, from: 0, to: doc.length }
  }

  function update(known: TemplateLines, { changes, startState, newDoc, docChanged }: Transaction) {
    if (!docChanged) return known
    let [start, end] = [newDoc.length, 0]
    changes.iterChangedRanges((_fromA, _toA, fromB, toB) => {
      start = Math.min(start, fromB)
      end = Math.max(end, toB)
    })
    const first = newDoc.lineAt(start).number
    const last = newDoc.lineAt(end).number
    const growth = newDoc.lines - startState.doc.lines
    const state = reader.copyState(known.lines[first - 1]!.state)
    const { lines, next } = read(
      newDoc,
      first,
      state,
      (number, reached) => number > last && isSame(known.lines[number - growth - 1]!.state, reached),
    )
    return {
      lines: known.lines.toSpliced(first - 1, next - growth - first, ...lines),
      from: newDoc.line(first).from,
      to: newDoc.line(next - 1).to,
    }
  }

  return StateField.define<TemplateLines>({ create, update })
}
