import { HighlightStyle, syntaxHighlighting } from '@codemirror/language'
import { EditorView } from '@codemirror/view'
import { tags } from '@lezer/highlight'

/** The box is dark in both themes: it takes the properties of the dark one (see `ZuCodeEditor.vue`). */
const colours = HighlightStyle.define([
  { tag: [tags.keyword, tags.modifier, tags.operatorKeyword], color: 'var(--code-keyword)' },
  { tag: [tags.tagName, tags.heading], color: 'var(--danger)' },
  { tag: [tags.attributeName, tags.number, tags.bool, tags.atom], color: 'var(--warning)' },
  { tag: [tags.string, tags.attributeValue, tags.regexp], color: 'var(--success)' },
  { tag: [tags.special(tags.variableName), tags.propertyName, tags.className], color: 'var(--link)' },
  { tag: [tags.standard(tags.variableName), tags.function(tags.variableName)], color: 'var(--accent)' },
  { tag: [tags.operator, tags.bracket, tags.punctuation, tags.angleBracket], color: 'var(--text-2)' },
  { tag: tags.comment, color: 'var(--text-3)', fontStyle: 'italic' },
  { tag: tags.invalid, textDecoration: 'underline wavy var(--danger)' },
])

const look = EditorView.theme(
  {
    '&': { height: '100%', color: 'var(--text-1)', backgroundColor: 'var(--bg-input)' },
    '&.cm-focused': { outline: 'none' },
    '.cm-scroller': { fontFamily: 'var(--font-mono)', lineHeight: '20px' },
    '.cm-content': { padding: '8px 0', caretColor: 'var(--accent)' },
    '.cm-line': { padding: '0 12px 0 6px' },
    '.cm-cursor': { borderLeft: '2px solid var(--accent)' },
    '.cm-gutters': { border: '0', color: 'var(--text-3)', backgroundColor: 'var(--bg-input)' },
    '.cm-lineNumbers .cm-gutterElement': { padding: '0 4px 0 12px' },
    '.cm-foldGutter .cm-gutterElement': { cursor: 'pointer' },
    '.cm-foldPlaceholder': {
      margin: '0 4px',
      padding: '0 6px',
      border: '0',
      borderRadius: 'var(--radius-s)',
      color: 'var(--text-2)',
      backgroundColor: 'var(--bg-active)',
    },
    '.cm-activeLine, .cm-activeLineGutter': { backgroundColor: 'var(--bg-hover)' },
    '&.cm-focused > .cm-scroller > .cm-selectionLayer .cm-selectionBackground, .cm-selectionBackground': {
      backgroundColor: 'color-mix(in srgb, var(--accent) 30%, transparent)',
    },
    '.cm-selectionMatch': { backgroundColor: 'var(--accent-soft)' },
    '.cm-matchingBracket, &.cm-focused .cm-matchingBracket': {
      backgroundColor: 'var(--bg-active)',
      outline: '1px solid var(--line-strong)',
    },
    // A tag that is still being written is no mistake.
    '&.cm-focused .cm-nonmatchingBracket': { backgroundColor: 'transparent' },
    '.cm-placeholder': { color: 'var(--text-3)' },
    '.cm-tooltip': {
      border: '0',
      borderRadius: 'var(--radius-m)',
      overflow: 'hidden',
      backgroundColor: 'var(--bg-4)',
      boxShadow: 'var(--shadow-pop)',
    },
    '.cm-tooltip.cm-tooltip-autocomplete > ul': { padding: '4px', fontFamily: 'var(--font-mono)' },
    '.cm-tooltip.cm-tooltip-autocomplete > ul > li': { padding: '4px 8px', borderRadius: 'var(--radius-s)' },
    '.cm-tooltip-autocomplete ul li[aria-selected]': {
      color: 'var(--text-1)',
      backgroundColor: 'var(--bg-active)',
    },
    '.cm-completionMatchedText': { color: 'var(--accent)', textDecoration: 'none' },
  },
  { dark: true },
)

export const theme = [look, syntaxHighlighting(colours)]
