import type { ChainedCommands, Editor } from '@tiptap/core'

type Level = 1 | 2 | 3

const chains = {
  undo: (chain) => chain.undo(),
  redo: (chain) => chain.redo(),
  uncolor: (chain) => chain.unsetColor(),
  color: (chain, color: string) => chain.setColor(color),
  heading: (chain, level: Level) => chain.toggleHeading({ level }),
  bold: (chain) => chain.toggleBold(),
  strike: (chain) => chain.toggleStrike(),
  italic: (chain) => chain.toggleItalic(),
  underline: (chain) => chain.toggleUnderline(),
  blockquote: (chain) => chain.toggleBlockquote(),
  bulletList: (chain) => chain.toggleBulletList(),
  orderedList: (chain) => chain.toggleOrderedList(),
  left: (chain) => chain.setTextAlign('left'),
  center: (chain) => chain.setTextAlign('center'),
  right: (chain) => chain.setTextAlign('right'),
  // The signs open the pickers of members and channels.
  atSign: (chain) => chain.insertContent('@'),
  numberSign: (chain) => chain.insertContent('#'),
  horizontalRule: (chain) => chain.setHorizontalRule(),
} satisfies Record<string, (chain: ChainedCommands, value: never) => ChainedCommands>

export type ActionName = keyof typeof chains

/** Changes what is selected; what the document doesn't allow there is left undone. */
export function runAction(editor: Editor, name: ActionName, value?: string | number): void {
  const chain = chains[name] as (chain: ChainedCommands, value?: string | number) => ChainedCommands
  chain(editor.chain().focus(), value).run()
}

/** A colour as the palette names it; in markup that was read it is written by its parts. */
export const paletteColor = (color: string) =>
  color.replace(/^rgb\((\d+), (\d+), (\d+)\)$/, (_, ...parts: string[]) => {
    const digits = parts.slice(0, 3).map((part) => Number(part).toString(16).padStart(2, '0'))
    return `#${digits.join('')}`.toUpperCase()
  })

/** The colours of the palette. */
export const COLORS =
  `43BCF0 8DDDFF 39EF8D F0DF43 F88CA0 FFA3C4 2688E3 6CCDF7 21D273 ECD71D F95774 F2499A 1B69B1 49AAD3 20AF62
  F7A912 E72F50 B7286D 1A406C 1B7FAA 1F8D52 EE7C13 C60F30 80153C EEEEEE CCCCCC AAAAAA 666666 333333 000000`
    .split(/\s+/)
    .map((color) => `#${color}`)
