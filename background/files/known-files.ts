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

/** Files that only show or play something. There are too many kinds that run programs to know them all. */
const harmless = new Set(
  (
    '.avif .bmp .gif .heic .heif .ico .jpeg .jpg .png .tif .tiff .webp ' +
    '.aac .flac .m4a .mid .mp3 .oga .ogg .opus .wav .wma ' +
    '.3gp .avi .flv .m4v .mkv .mov .mp4 .mpeg .mpg .webm .wmv ' +
    '.csv .log .md .txt .pdf .docx .pptx .xlsx ' +
    '.7z .bz2 .gz .rar .tar .tgz .xz .zip'
  ).split(' '),
)

/** Whether the user has to be asked before the system opens a file that somebody else has sent. */
export const mayRunPrograms = (path: string): boolean => !harmless.has(extname(path).toLowerCase())
