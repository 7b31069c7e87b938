import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, it } from 'vitest'
import { isProgram, openKnownFiles } from './known-files'

it('knows after a restart which files were saved or chosen, and knows no others', () => {
  const folder = mkdtempSync(join(tmpdir(), 'kivo-files-'))
  const list = join(folder, 'known')
  try {
    const files = openKnownFiles(list)
    for (const path of ['/home/a\nb.txt', '/home/岛.png']) files.add(path)
    const later = openKnownFiles(list)
    expect(['/home/a\nb.txt', '/home/岛.png', '/etc/passwd', 'b.txt'].map(later.has)).toEqual([
      true,
      true,
      false,
      false,
    ])
    // A process that ended in the middle of a line.
    writeFileSync(list, '"/home/a.txt"\n"/home/b')
    openKnownFiles(list).add('/home/c.txt')
    expect(['/home/a.txt', '/home/c.txt'].map(openKnownFiles(list).has)).toEqual([true, true])
  } finally {
    rmSync(folder, { recursive: true })
  }
})

it.each([
  ['C:\\Users\\a\\Downloads\\setup.EXE', true],
  ['/home/a/合影.png.scr', true],
  ['/home/a/合影.png', false],
  ['/home/a/exe', false],
])('%s is a program: %s', (path, expected) => {
  expect(isProgram(path)).toBe(expected)
})
