import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, it } from 'vitest'
import { mayRunPrograms, openKnownFiles } from './known-files'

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

const kinds = (names: string) => names.split(' ').map((name) => `/home/a/合影.${name}`)

it('whatever may run a program asks first, and documents open at once', () => {
  const programs = kinds(
    'EXE png.scr lnk pyw pyz jnlp application appref-ms appinstaller msixbundle appx msp msu settingcontent-ms diagcab ' +
      'wsc img hlp ahk terminal tool scpt pkg dmg run AppImage docm xlsm doc svg html exe. unheard-of',
  )
  expect([...programs, '/home/a/exe'].filter((path) => !mayRunPrograms(path))).toEqual([])
  expect(kinds('PNG jpg mp3 mp4 txt pdf zip docx xlsx').filter(mayRunPrograms)).toEqual([])
})
