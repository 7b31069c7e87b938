import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, it } from 'vitest'
import { root } from '../desktop/root'
import { buildService } from './build'

it('notes what a build has read so that a copied folder looks at its own files', async () => {
  await buildService()
  const stamp = readFileSync(join(root, '.cache/service.built.json'), 'utf8')
  expect((JSON.parse(stamp) as { sources: string[] }).sources).toContain(join('dev', 'service', 'index.ts'))
  expect(stamp).not.toContain(JSON.stringify(root).slice(1, -1))
})
