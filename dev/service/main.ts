import { existsSync } from 'node:fs'
import { parseArgs } from 'node:util'
import { DEFAULT_SERVICE_PORT } from '../../contract/service-settings'
import { startService } from './index'

const { values } = parseArgs({ options: { port: { type: 'string' }, seed: { type: 'string' } } })
const service = await startService({
  port: Number(values.port ?? DEFAULT_SERVICE_PORT),
  seed: Number(values.seed ?? 1),
})
console.log(`service is ready at ${service.origin}`)
if (!existsSync('dist/site') || !existsSync('dist/web'))
  console.log('its web site is not built yet; npm start builds it')

for (const signal of ['SIGINT', 'SIGTERM'] as const) {
  process.once(signal, () => void service.close().then(() => process.exit(0)))
}
