/** Pictures of the game pages. They are drawn from their addresses, most from an emoji that the address names. */
import { existsSync, readFileSync } from 'node:fs'
import { crc32 } from 'node:zlib'

const FOLDERS = /^\/(?:animal_crossing_mp|genshin|GenShinImpact|three_kingdoms_deploy|kivo_gadget\/default)\//
export const isGamePicture = (path: string) => FOLDERS.test(path)

const codeOf = (emoji: string) =>
  [...emoji]
    .map((character) => character.codePointAt(0)!.toString(16))
    .filter((code) => code !== 'fe0f')
    .join('-')

/** The file name under which an emoji is drawn; another hue makes a variant or a forgery of it. */
export const emojiFile = (emoji: string, hue = 0) => `${codeOf(emoji)}${hue ? `.h${hue}` : ''}.png`

/** The pictures that the pages know by name. */
const NAMED: Record<string, string> = {
  share_img: '🏯',
  hb_fish: '🐟',
  hb_worm: '🦋',
  hb_marine_life: '🐙',
  hb_village3: '🏡',
  hb_fossil: '🦴',
  icon_art: '🖼️',
  hb_diy: '🔨',
  icon_furniture: '🛋️',
  icon_mileage_furniture: '🎫',
  hb_album: '💿',
  icon_cloth: '👕',
  hb_poster: '📰',
  hb_village_photo: '📷',
  hb_npc: '🦝',
  hb_reaction: '😄',
  hb_material: '🪵',
  hb_fish_limit: '🎣',
  hb_worm_limit: '🐞',
  hb_rare_creature: '🦈',
  Teleport: '🌀',
  Statue: '🗿',
  Anemoculus: '🍃',
  Geoculus: '🪨',
  Challenge: '⏳',
  Quest: '📜',
  Book: '📖',
  Chest: '🎁',
  Ore: '💎',
  Boar: '🐗',
  Flower: '🌼',
  mp_popup_img: '📱',
  banner: '🏺',
  icon_tab_1: '🌟',
  icon_tab_1_on: '🌟',
  icon_tab_2: '📝',
  icon_tab_2_on: '📝',
  icon_tab_3: '💛',
  icon_tab_3_on: '💛',
}

function emojiPicture(code: string, hue: string) {
  const file = `node_modules/@twemoji/svg/${code}.svg`
  if (!/^[\da-f-]+$/.test(code) || !existsSync(file)) return undefined
  const drawing = readFileSync(file, 'utf8').replace('<svg ', '<svg width="200" height="200" ')
  return hue ? drawing.replace('viewBox', `style="filter:hue-rotate(${hue}deg)" viewBox`) : drawing
}

const svg = (width: number, height: number, content: string) =>
  `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}" viewBox="0 0 ${width} ${height}">${content}</svg>`

const GROUNDS = ['#34617f', '#4a809b', '#d8c591', '#98b474', '#759a5f', '#a59c8c']
const CELLS = 16

/** The island behind the villagers of the handbook. */
const VILLAGE = svg(
  390,
  130,
  `<path fill="#8fd3f0" d="M0 0h390v130H0z"/><circle cx="318" cy="34" r="16" fill="#fff3b0"/>
  <path fill="#7cc36a" d="M0 84q90-46 190-14t200-10v70H0z"/><path fill="#5aa854" d="M0 108q120-30 230-8t160-4v34H0z"/>`,
)

/** One tile of a map of islands; neighbours fit together, and a nearer view shows the same land in more detail. */
function mapTile(folder: number, column: number, row: number) {
  const across = 2 ** (folder - 1)
  const cells = GROUNDS.map(() => '')
  for (let place = 0; place < CELLS ** 2; place++) {
    const [x, y] = [place % CELLS, Math.floor(place / CELLS)]
    const east = (column + x / CELLS) / across
    const north = (row + 1 - y / CELLS) / across
    const height =
      Math.cos(east * 19) * Math.cos(north * 15) +
      0.5 * Math.sin(east * 41 + north * 29) +
      0.25 * Math.sin(east * 113 - north * 97) +
      0.12 * Math.sin(east * 331 + north * 277)
    const ground = Math.max(0, Math.min(GROUNDS.length - 1, Math.floor(height * 3 + 2)))
    cells[ground] += `M${x * CELLS} ${y * CELLS}h${CELLS}v${CELLS}h-${CELLS}z`
  }
  const paths = cells.map((path, ground) => path && `<path fill="${GROUNDS[ground]}" d="${path}"/>`)
  return svg(256, 256, `<g shape-rendering="crispEdges">${paths.join('')}</g>`)
}

/** The mark of a place on the map: coloured by its kind, grey while the user has not been there. */
function mapPin(kind: string, state: string) {
  const colour = state === 'light' ? `hsl(${crc32(kind) % 360} 62% 46%)` : '#7b828c'
  const drop = `<path d="M16.5 2a14 14 0 0114 14c0 9-9 14-14 25-5-11-14-16-14-25a14 14 0 0114-14z" fill="${colour}" stroke="#fff" stroke-width="2"/>`
  return svg(33, 43, `${drop}<circle cx="16.5" cy="16" r="5" fill="#fff"/>`)
}

/** The picture at an address that says what it shows, or nothing. */
export function drawGamePicture(path: string) {
  if (path.endsWith('/village_bg.png')) return VILLAGE
  const [, folder, column, row] = /\/map2\/(\d+)\/tile-(-?\d+)_(-?\d+)_m/.exec(path) ?? []
  if (folder) return mapTile(Number(folder), Number(column), Number(row))
  const [, kind = '', state = ''] = /\/MapPointPic[^/]*\/(.+)-(light|off)\./.exec(path) ?? []
  if (kind) return mapPin(kind, state)
  const [, name = '', hue = ''] = /\/([^/.]+)(?:\.h(\d+))?\.\w+$/.exec(path) ?? []
  return emojiPicture(NAMED[name] ? codeOf(NAMED[name]) : name, hue)
}
