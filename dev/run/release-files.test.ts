import { mkdirSync, mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, it } from 'vitest'
import { licenceTexts } from './release-files'

it('names the programs that lie in the release, and not those of the machine that made it', () => {
  const release = mkdtempSync(join(tmpdir(), 'kivo-release-'))
  mkdirSync(join(release, 'node_modules/@koromix/koffi-win32-ia32'), { recursive: true })
  const names = licenceTexts(release).match(/^\S+ \d+\.\d+\.\d+\S*, .*$/gm)
  rmSync(release, { recursive: true })
  expect(names).toContainEqual(expect.stringMatching(/^vue /))
  expect(names!.filter((name) => /win32|linux|darwin|ia32|x64/.test(name))).toEqual([
    expect.stringMatching(/^@koromix\/koffi-win32-ia32 /),
  ])
})
