// Fills the icon folder from the icon set by the table of names: `npm run icons` after a change of the table.
// Files that the table doesn't name are drawn by hand and stay as they are.
import { readFileSync, writeFileSync } from 'node:fs'

const folder = new URL('../../app/widgets/icons/', import.meta.url)
const table = JSON.parse(readFileSync(new URL('names.json', folder), 'utf8'))

for (const [name, source] of Object.entries(table)) {
  const svg = readFileSync(
    new URL(`../../node_modules/lucide-static/icons/${source}.svg`, import.meta.url),
    'utf8',
  )
  const shapes = svg
    .slice(svg.indexOf('>', svg.indexOf('<svg')) + 1, svg.lastIndexOf('</svg>'))
    .replace(/\s*\n\s*/g, '')
  writeFileSync(
    new URL(`${name}.svg`, folder),
    `<svg viewBox="0 0 24 24" fill="none" stroke="currentColor" stroke-width="2" stroke-linecap="round" stroke-linejoin="round">${shapes}</svg>\n`,
  )
}
