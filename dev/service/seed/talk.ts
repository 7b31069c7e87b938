import { randomFrom } from '../pictures'

/** A line of a written talk, read. */
export interface Line {
  name: string
  text: string
  createTime: number
  pinned: boolean
  /** How many messages above the answered one stands. */
  answers: number
  reactions: [emoji: string, count: number][]
}

const MINUTE = 60_000

/** Reads a written talk; the format is told where the talks stand. */
export function readTalk(talk: string, now: number): Line[] {
  const random = randomFrom(talk)
  const lines: Line[] = []
  let time = now
  for (const row of talk.split('\n').filter(Boolean)) {
    const [, amount, unit] = /^-(\d+)([hm])$/.exec(row) ?? []
    if (amount) {
      time = now - Number(amount) * MINUTE * (unit === 'h' ? 60 : 1)
      continue
    }
    const previous = lines.at(-1)
    const { text: tail, reactions } = readReactions(row)
    if (row.startsWith('  ') && previous) {
      previous.text += `\n${tail.trim()}`
      previous.reactions.push(...reactions)
      continue
    }
    const [, pin, name = '', answers, text = ''] = /^(📌)?([^:]+): (?:↩(\d+) )?(.*)$/.exec(tail) ?? []
    lines.push({
      name,
      text,
      createTime: time,
      pinned: pin !== undefined,
      answers: Number(answers ?? 0),
      reactions,
    })
    time += Math.round((15 + random() * 75) * 1000)
  }
  return lines
}

function readReactions(row: string) {
  const [, text = row, list = ''] = /^(.*) \{([^{}]+)\}$/.exec(row) ?? []
  const reactions = [...list.matchAll(/(\S+) (\d+)/g)].map(([, emoji = '', count]): [string, number] => [
    emoji,
    Number(count),
  ])
  return { text, reactions }
}

/** The form in which reactions travel: escaped code units, as clients write them. */
export const reactionCode = (emoji: string) =>
  [...Array(emoji.length).keys()]
    .map((index) => {
      const unit = emoji.charCodeAt(index)
      return unit < 0x100 ? emoji[index] : `\\u${unit.toString(16).padStart(4, '0')}`
    })
    .join('')
