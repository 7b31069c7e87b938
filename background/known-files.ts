import { appendFileSync, existsSync, readFileSync } from 'node:fs'
import { extname } from 'node:path'

/** The files that the client saved itself or that its user chose; the page can have no others opened or read. */
export interface KnownFiles {
  add(path: string): void
  has(path: string): boolean
}

function readLine(line: string): string[] {
  try {
    return [JSON.parse(line) as string]
  } catch {
    // Empty, or cut off by the end of its process.
    return []
  }
}

/** Keeps the list in a file with one JSON text a line, as messages show their saved files after a restart too. */
export function openKnownFiles(list: string): KnownFiles {
  let paths: Set<string> | undefined
  const known = () =>
    (paths ??= new Set(existsSync(list) ? readFileSync(list, 'utf8').split('\n').flatMap(readLine) : []))

  return {
    has: (path) => known().has(path),
    add(path) {
      if (known().has(path)) return
      known().add(path)
      appendFileSync(list, `\n${JSON.stringify(path)}`)
    },
  }
}

/** What the system would run rather than show. */
const programs = new Set(
  (
    '.app .bat .chm .cmd .com .command .cpl .desktop .exe .hta .inf .iso .jar .js .jse .lnk .msc .msi .msix .pif ' +
    '.ps1 .py .reg .scf .scr .sct .sh .url .vb .vbe .vbs .vhd .vhdx .ws .wsf .wsh .xll'
  ).split(' '),
)

export const isProgram = (path: string): boolean => programs.has(extname(path).toLowerCase())
