import { join } from 'node:path'
import { pathToFileURL } from 'node:url'
import { root } from '../desktop/root'
import { buildService } from './build'

await buildService()
await import(pathToFileURL(join(root, '.cache/service/main.js')).href)
