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

prepareChromium()
await Promise.all([buildHost(), buildUi()])

const folder = 'e2e/bench'
for (const file of readdirSync(join(root, folder)).filter((name) => name.endsWith('.bench.ts'))) {
  const script = join(root, '.cache/bench', file.replace(/\.ts$/, '.js'))
  await bundleScript(join(folder, file), script)
  const { figures } = (await import(pathToFileURL(script).href)) as { figures: Figure[] }
  for (const { name, limit, measure } of figures) {
    const { felt, yardstick } = await measure()
    const ratio = felt / yardstick
    if (!(ratio <= limit)) process.exitCode = 1
    console.log(`${ratio <= limit ? '✔' : '✘'} ${name}: ${ratio.toFixed(2)} (limit ${limit})`)
  }
}
