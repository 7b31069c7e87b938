import { crc32, deflateSync } from 'node:zlib'
import { drawBadge } from './badge-pictures'
import QRCode from 'qrcode'
import { drawGamePicture, isGamePicture } from './game-pictures'

/** Pictures of the seeded world, drawn from their addresses: the same address always gives the same picture. */
const PALETTES = [
  ['#ff9a8b', '#ff6a88', '#7a2848'],
  ['#fbc2eb', '#a18cd1', '#4b3a7c'],
  ['#a1ffce', '#3fb8af', '#14545a'],
  ['#ffd86f', '#fc6262', '#7d2b32'],
  ['#89f7fe', '#66a6ff', '#1f3d7a'],
  ['#f6d365', '#fda085', '#7c4123'],
  ['#c2e59c', '#64b3f4', '#23527c'],
  ['#fddb92', '#8fd3f4', '#39608f'],
  ['#e0c3fc', '#8ec5fc', '#3b4f8a'],
  ['#84fab0', '#8fd3f4', '#1f5f6b'],
  ['#ffb199', '#b06ab3', '#4d2a5f'],
  ['#d4fc79', '#5bbd72', '#23532f'],
] as const

/** A small deterministic number generator. */
export function randomFrom(text: string) {
  let state = crc32(text) || 1
  return () => {
    state = (Math.imul(state ^ (state >>> 15), state | 1) + 0x6d2b79f5) | 0
    const mixed = Math.imul(state ^ (state >>> 13), 0x5bd1e995)
    return ((mixed ^ (mixed >>> 15)) >>> 0) / 2 ** 32
  }
}

const pick = <T>(list: readonly T[], random: () => number) => list[Math.floor(random() * list.length)] as T

const svg = (width: number, height: number, content: string) =>
  `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}" viewBox="0 0 ${width} ${height}">${content}</svg>`

const gradient = (id: string, from: string, to: string, angle = 45) =>
  `<linearGradient id="${id}" gradientTransform="rotate(${angle} .5 .5)"><stop stop-color="${from}"/><stop offset="1" stop-color="${to}"/></linearGradient>`

const EYES =
  '<g fill="INK"><circle cx="78" cy="112" r="8"/><circle cx="122" cy="112" r="8"/></g><path d="M90 130q10 9 20 0" stroke="INK" stroke-width="5" fill="none" stroke-linecap="round"/>'

/** Small creatures on a 200 by 200 ground; INK stands for the palette's dark colour. */
const CREATURES = [
  `<path d="M52 62l14 40h68l14-40-34 16h-28z" fill="#fff"/><circle cx="100" cy="116" r="50" fill="#fff"/>${EYES}`,
  `<ellipse cx="76" cy="58" rx="13" ry="38" fill="#fff"/><ellipse cx="124" cy="58" rx="13" ry="38" fill="#fff"/><circle cx="100" cy="118" r="48" fill="#fff"/>${EYES}`,
  `<circle cx="62" cy="74" r="20" fill="INK"/><circle cx="138" cy="74" r="20" fill="INK"/><circle cx="100" cy="114" r="52" fill="#fff"/>${EYES}`,
  `<path d="M50 160V108a50 50 0 01100 0v52l-17-13-16 13-17-13-17 13-16-13z" fill="#fff"/>${EYES}`,
  `<path d="M40 116a60 56 0 01120 0z" fill="INK"/><circle cx="76" cy="88" r="8" fill="#fff"/><circle cx="118" cy="82" r="11" fill="#fff"/><rect x="66" y="112" width="68" height="52" rx="26" fill="#fff"/><g transform="translate(0 24) scale(1 .98)">${EYES}</g>`,
  `<ellipse cx="100" cy="118" rx="86" ry="20" fill="none" stroke="#fff" stroke-width="9" transform="rotate(-16 100 118)"/><circle cx="100" cy="112" r="46" fill="#fff"/>${EYES}`,
  `<path d="M100 38l19 42 46 5-34 31 9 46-40-23-40 23 9-46-34-31 46-5z" fill="#fff" stroke="#fff" stroke-width="14" stroke-linejoin="round"/>${EYES}`,
  `<path d="M56 152q-22-72 44-104 66 32 44 104-44 22-88 0z" fill="#fff"/><path d="M100 48q4-20 22-22-2 18-22 22z" fill="INK"/>${EYES}`,
]

function avatar(key: string) {
  // Neighbouring users get different creatures in different colours.
  const number = Number(key) || crc32(key)
  const [light, deep, ink] = PALETTES[(number * 5) % PALETTES.length] ?? PALETTES[0]
  const creature = CREATURES[number % CREATURES.length]?.replaceAll('INK', ink)
  return svg(
    200,
    200,
    `${gradient('g', light, deep)}<rect width="200" height="200" fill="url(#g)"/>${creature}`,
  )
}

/** Layered hills under a sun, as a share of the picture's height at each point from left to right. */
function hills(random: () => number) {
  const waves = Array.from({ length: 4 }, (_, layer) => ({
    base: 0.52 + layer * 0.13,
    height: 0.05 + random() * 0.07,
    length: 2 + random() * 5,
    phase: random() * 7,
  }))
  return (layer: number, x: number) => {
    const { base, height, length, phase } = waves[layer] ?? { base: 1, height: 0, length: 1, phase: 0 }
    return base + height * (Math.sin(x * length + phase) + 0.4 * Math.sin(x * length * 2.7 + phase * 2))
  }
}

function landscape(key: string, width: number, height: number) {
  const random = randomFrom(`landscape ${key}`)
  const [light, deep, ink] = pick(PALETTES, random)
  const heightAt = hills(random)
  const layers = [0.25, 0.45, 0.7, 0.95].map((opacity, layer) => {
    const points = Array.from({ length: 41 }, (_, index) => {
      return `${((index / 40) * width).toFixed(1)} ${(heightAt(layer, index / 40) * height).toFixed(1)}`
    })
    return `<path d="M0 ${height}L${points.join('L')}L${width} ${height}z" fill="${ink}" opacity="${opacity}"/>`
  })
  const stars = Array.from(
    { length: 24 },
    () =>
      `<circle cx="${(random() * width).toFixed(0)}" cy="${(random() * height * 0.5).toFixed(0)}" r="${(random() * 1.8 + 0.6).toFixed(1)}"/>`,
  )
  const sun = `<circle cx="${(0.2 + random() * 0.6) * width}" cy="${height * 0.34}" r="${height * 0.13}" fill="#fff" opacity=".85"/>`
  return `${gradient('g', deep, light, 90)}<rect width="${width}" height="${height}" fill="url(#g)"/><g fill="#fff" opacity=".7">${stars.join('')}</g>${sun}${layers.join('')}`
}

/** An island's cover: a pattern with the first characters of its name. */
function cover(key: string) {
  const [id = '', title = ''] = key.split('-')
  const random = randomFrom(`cover ${id}`)
  const [light, deep, ink] = pick(PALETTES, random)
  const rings = Array.from({ length: 3 }, (_, index) => {
    return `<circle cx="${random() * 300}" cy="${random() * 300}" r="${60 + index * 45}" fill="#fff" opacity=".13"/>`
  })
  const text = title.replaceAll(/[<>&"]/g, '')
  return svg(
    300,
    300,
    `${gradient('g', light, deep)}<rect width="300" height="300" fill="url(#g)"/>${rings.join('')}<text x="150" y="${text.length > 1 ? 183 : 200}" text-anchor="middle" font-family="'Noto Sans CJK SC','PingFang SC','Microsoft YaHei',sans-serif" font-weight="700" font-size="${text.length > 1 ? 98 : 140}" fill="#fff" stroke="${ink}" stroke-opacity=".28" stroke-width="8" paint-order="stroke">${text}</text>`,
  )
}

const hexToRgb = (colour: string) =>
  [1, 3, 5].map((start) => Number.parseInt(colour.slice(start, start + 2), 16))

function chunk(type: string, data: Buffer) {
  const body = Buffer.concat([Buffer.from(type), data])
  const frame = Buffer.alloc(body.length + 8)
  frame.writeUInt32BE(data.length)
  body.copy(frame, 4)
  frame.writeUInt32BE(crc32(body), body.length + 4)
  return frame
}

const RGB = [8, 2]
export const BLACK_OR_WHITE = [1, 0]

/** A PNG of these rows, each of which begins with a 0. */
export function encodePng(width: number, height: number, rows: Buffer, format = RGB): Buffer {
  const head = Buffer.alloc(13)
  head.writeUInt32BE(width)
  head.writeUInt32BE(height, 4)
  head.set(format, 8)
  const signature = Buffer.from([0x89, 0x50, 0x4e, 0x47, 0x0d, 0x0a, 0x1a, 0x0a])
  return Buffer.concat([
    signature,
    chunk('IHDR', head),
    chunk('IDAT', deflateSync(rows)),
    chunk('IEND', Buffer.alloc(0)),
  ])
}

const PHOTO = { width: 640, height: 400 }

/** How much of its size a photograph keeps in the one that its address asks for. Nothing grows. */
function scaleFor(process: string) {
  const share = (side: 'width' | 'height') => {
    const asked = new RegExp(`,${side[0]}_(\\d+)`).exec(process)?.[1]
    return Number(asked ?? PHOTO[side]) / PHOTO[side]
  }
  return Math.min(1, share('width'), share('height')) || 1
}

/** The landscape as a PNG, for pictures that people copy and save. */
function photo(key: string, process: string) {
  const scale = scaleFor(process)
  const [width, height] = [PHOTO.width, PHOTO.height].map((side) => Math.ceil(side * scale)) as [
    number,
    number,
  ]
  const random = randomFrom(`landscape ${key}`)
  const [light = [], deep = [], ink = []] = pick(PALETTES, random).map(hexToRgb)
  const heightAt = hills(random)
  const sunX = 0.25 + random() * 0.5
  const rows = Buffer.alloc((width * 3 + 1) * height)
  const edges = [0, 1, 2, 3].map((layer) =>
    Float64Array.from({ length: width }, (_, x) => heightAt(layer, x / width)),
  )
  for (let y = 0; y < height; y++) {
    const down = y / height
    for (let x = 0; x < width; x++) {
      const layer = edges.findLastIndex((edge) => down > (edge[x] ?? 1))
      const sun = Math.hypot((x / width - sunX) * (width / height), down - 0.34) < 0.13
      const shade = layer < 0 ? 0 : 0.25 + layer * 0.23
      for (let channel = 0; channel < 3; channel++) {
        const sky = (deep[channel] ?? 0) * (1 - down) + (light[channel] ?? 0) * down
        const ground = sky * (1 - shade) + (ink[channel] ?? 0) * shade
        rows[y * (width * 3 + 1) + 1 + x * 3 + channel] = layer < 0 && sun ? 250 : ground
      }
    }
  }
  return encodePng(width, height, rows)
}

/** A sticker: one creature without a ground. */
function sticker(key: string) {
  const random = randomFrom(`sticker ${key}`)
  const [, deep, ink] = pick(PALETTES, random)
  const creature = pick(CREATURES, random).replaceAll('#fff', deep).replaceAll('INK', ink)
  return svg(200, 200, creature)
}

function icon(key: string) {
  const random = randomFrom(`icon ${key}`)
  const [light, deep] = pick(PALETTES, random)
  const mark = pick(
    [
      '<path d="M60 104l28 28 54-60" stroke="#fff" stroke-width="18" fill="none" stroke-linecap="round" stroke-linejoin="round"/>',
      '<path d="M100 48l14 36 38 3-29 25 9 38-32-21-32 21 9-38-29-25 38-3z" fill="#fff"/>',
      '<rect x="52" y="60" width="96" height="80" rx="14" fill="#fff"/><circle cx="100" cy="100" r="20" fill="INK"/>',
      '<circle cx="100" cy="100" r="46" fill="none" stroke="#fff" stroke-width="16"/><circle cx="100" cy="100" r="12" fill="#fff"/>',
    ],
    random,
  )
  return svg(
    200,
    200,
    `${gradient('g', light, deep)}<rect width="200" height="200" rx="44" fill="url(#g)"/>${mark.replaceAll('INK', deep)}`,
  )
}

/** A round medal with one of the creatures in its middle. */
function medal(key: string) {
  const random = randomFrom(`medal ${key}`)
  const [light, deep, ink] = pick(PALETTES, random)
  const creature = pick(CREATURES, random).replaceAll('INK', ink)
  const dots = Array.from({ length: 24 }, (_, place) => {
    const angle = (place / 24) * 2 * Math.PI
    return `<circle cx="${(100 + 84 * Math.cos(angle)).toFixed(1)}" cy="${(100 + 84 * Math.sin(angle)).toFixed(1)}" r="2.6"/>`
  })
  return svg(
    200,
    200,
    `${gradient('m', '#ffe9a8', '#b9791f', 60)}${gradient('g', light, deep, 60)}<rect width="200" height="200" fill="url(#g)"/><circle cx="100" cy="100" r="92" fill="url(#m)"/><g fill="#fff" opacity=".8">${dots.join('')}</g><circle cx="100" cy="100" r="73" fill="url(#g)" stroke="#8a5a17" stroke-opacity=".5" stroke-width="3"/><g transform="translate(42 40) scale(.58)">${creature}</g>`,
  )
}

/** A quiet drawing for the interface's own pictures, such as those of empty lists. */
const illustration = () =>
  svg(
    320,
    240,
    '<g opacity=".75"><ellipse cx="160" cy="206" rx="104" ry="12" fill="#8a90a6" opacity=".22"/><path d="M76 176q-34-4-30-36 4-26 32-26 8-44 56-44 40 0 52 36 40-8 52 24 10 40-30 46z" fill="#8a90a6" opacity=".3"/><circle cx="160" cy="128" r="44" fill="#b9bfd2"/><g fill="#4a5068"><circle cx="145" cy="124" r="5"/><circle cx="175" cy="124" r="5"/></g><path d="M150 142q10 7 20 0" stroke="#4a5068" stroke-width="4" fill="none" stroke-linecap="round"/></g>',
  )

function qrCode(text: string) {
  const { size, data } = QRCode.create(text).modules
  const dots = Array.from(data, (isDark, at) =>
    isDark ? `M${at % size} ${Math.floor(at / size)}h1v1h-1z` : '',
  )
  return svg(
    200,
    200,
    `<svg viewBox="-1 -1 ${size + 2} ${size + 2}"><path d="M-1-1h99v99h-99z" fill="#fff"/><path d="${dots.join('')}"/></svg>`,
  )
}

const crown = () =>
  svg(
    200,
    200,
    '<path d="M34 62l36 34 30-52 30 52 36-34-14 92H48z" fill="#ffb020" stroke="#ffb020" stroke-width="10" stroke-linejoin="round"/>',
  )

const verified = () =>
  svg(
    200,
    200,
    '<path d="M100 14l24 20 31-2 8 30 26 17-12 29 12 29-26 17-8 30-31-2-24 20-24-20-31 2-8-30-26-17 12-29-12-29 26-17 8-30 31 2z" fill="#4c8dff"/><path d="M66 104l24 24 46-50" stroke="#fff" stroke-width="16" fill="none" stroke-linecap="round" stroke-linejoin="round"/>',
  )

/** The picture of a music player, the same whether it runs or not. */
const musicPlayer = (path: string) => {
  const [light, deep] = pick(PALETTES, randomFrom(path.replace('_hover', '')))
  const note = '<path d="M80 138V66l56-12v70" stroke="#fff" stroke-width="14" fill="none"/>'
  const heads = '<g fill="#fff"><circle cx="66" cy="138" r="20"/><circle cx="122" cy="124" r="20"/></g>'
  return svg(
    200,
    200,
    `${gradient('g', light, deep)}<rect width="200" height="200" rx="48" fill="url(#g)"/>${note}${heads}`,
  )
}

const KINDS: Record<string, (key: string, process: string) => string | Buffer> = {
  avatar,
  cover,
  banner: (key) => svg(600, 300, landscape(key, 600, 300)),
  photo,
  sticker,
  icon,
  medal,
  verified,
}

const drawn = new Map<string, { type: string; bytes: Buffer | string }>()

function gamePicture(path: string) {
  const known = drawGamePicture(path)
  if (known) return known
  if (path.includes('avatar')) return avatar('default')
  if (/\/(?:role|hero)\//.test(path)) return avatar(path)
  return /cover|banner|bg|img/.test(path) ? svg(600, 300, landscape(path, 600, 300)) : icon(path)
}

function draw(path: string, process: string) {
  const badge = drawBadge(path)
  if (badge) return badge
  if (isGamePicture(path)) return gamePicture(path)
  if (path.startsWith('/kivo_web/common/music/')) return musicPlayer(path)
  if (path.startsWith('/kivo_web/usercomment/')) return avatar(path)
  if (path.endsWith('/default_banner.png')) return KINDS.banner!('default', '')
  if (path.startsWith('/kivo_web/')) return path.includes('owner') ? crown() : illustration()
  if (path.startsWith('/upload/cdn/QRCode/')) return qrCode(path)
  if (path.startsWith('/upload/cdn/')) return illustration()
  const [, kind = '', key = ''] = /^\/picture\/(\w+)(?:\/(.+))?\.\w+$/.exec(path) ?? []
  return KINDS[kind]?.(key, process)
}

/** What a strong blur leaves of a face: the colours of its ground. */
export const blurred = (drawing: string) => drawing.replace(/(<rect[^>]*>).*(<\/svg>)$/, '$1$2')

/** The picture at an address of the service's own, or nothing; `process` is what that asks of the storage. */
export function drawPicture(path: string, process = '') {
  const name = path + process
  const known = drawn.get(name)
  if (known) return known
  const bytes = draw(path, process)
  if (!bytes) return undefined
  const picture = { type: typeof bytes === 'string' ? 'image/svg+xml' : 'image/png', bytes }
  drawn.set(name, picture)
  return picture
}
