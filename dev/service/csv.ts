/** The cells of a table in comma-separated text, in which quotes hold commas, line breaks and doubled quotes. */
export function readCsv(text: string): string[][] {
  const rows: string[][] = [[]]
  let cell = ''
  let isQuoted = false
  const endCell = () => {
    rows.at(-1)!.push(cell)
    cell = ''
  }
  const marks = text.replace(/^\uFEFF/, '').replaceAll('\r\n', '\n')
  for (let place = 0; place < marks.length; place++) {
    const mark = marks[place]!
    if (mark === '"' && isQuoted && marks[place + 1] === '"') cell += marks[++place]
    else if (mark === '"') isQuoted = !isQuoted
    else if (mark === ',' && !isQuoted) endCell()
    else if (mark === '\n' && !isQuoted) {
      endCell()
      rows.push([])
    } else cell += mark
  }
  endCell()
  return rows.filter((row) => row.some(Boolean))
}
