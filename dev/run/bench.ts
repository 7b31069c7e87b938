import { readdirSync } from 'node:fs'
import { join } from 'node:path'
import { pathToFileURL } from 'node:url'
import { root } from '../desktop/root'
import { buildHost, buildUi, bundleScript } from './build'
import { prepareChromium } from './chromium'

/**
 * A file `e2e/bench/<subject>.bench.ts` exports `figures: Figure[]`. A figure measures what a user feels and, in the
 * same run, a plain yardstick in the same unit; their ratio must stay below the limit on any machine.
 */
export interface Figure {
  name: string
  limit: number
  measure(): Promise<{ felt: number; yardstick: number }>
}

interface Result {
  name: string
  limit: number
  ratio?: number
}

// `npm run bench -- messages` measures only the subjects whose names hold the word.
const words = process.argv.slice(2)
const folder = 'e2e/bench'
const subjects = readdirSync(join(root, folder))
  .filter((file) => file.endsWith('.bench.ts'))
  .filter((file) => words.length === 0 || words.some((word) => file.includes(word)))
if (subjects.length === 0) throw new Error(`No bench is called ${words.join(' or ')}`)

prepareChromium()
await Promise.all([buildHost(), buildUi()])

const isWithin = ({ ratio = NaN, limit }: Result) => ratio <= limit
const valueOf = ({ ratio }: Result) => ratio?.toFixed(2) ?? 'failed'

/** A measure that fails leaves the others their turn. */
async function run({ name, limit, measure }: Figure): Promise<Result> {
  try {
    const { felt, yardstick } = await measure()
    return { name, limit, ratio: felt / yardstick }
  } catch (error) {
    console.error(error)
    return { name, limit }
  }
}

const results: Result[] = []
for (const file of subjects) {
  const script = join(root, '.cache/bench', file.replace(/\.ts$/, '.js'))
  await bundleScript(join(folder, file), script)
  const { figures } = (await import(pathToFileURL(script).href)) as { figures: Figure[] }
  for (const figure of figures) {
    const result = await run(figure)
    results.push(result)
    console.log(`${valueOf(result)}  ${result.name}`)
  }
}

console.log('\n   value  limit')
for (const result of results) {
  const columns = [valueOf(result).padStart(6), String(result.limit).padStart(5), result.name]
  console.log(`${isWithin(result) ? '✔' : '✘'} ${columns.join('  ')}`)
}
// What a failed measure left open must not keep the command.
process.exit(results.every(isWithin) ? 0 : 1)
