import probe, { type PictureSize } from 'probe-image-size/sync.js'

/** More than the largest cameras make. Beyond that a window stands still for seconds while it draws the picture. */
const MOST_POINTS = 70_000_000
const isLarge = ({ width, height }: PictureSize) => width * height > MOST_POINTS

const WEBP_START = 30

/** The first part of a WebP, as if it were all: it tells the size, while the reader waits for the last part. */
function firstPart(head: Buffer): Buffer {
  const start = Buffer.from(head.subarray(0, WEBP_START))
  start.writeUInt32LE(WEBP_START - 8, 4)
  start.writeUInt32LE(WEBP_START - 20, 16)
  return start
}

/** The first frame of a GIF, which can be larger than its head says. */
function firstFrame(head: Buffer): PictureSize | undefined {
  const flags = head[10]!
  const colours = flags & 0x80 ? 2 ** ((flags & 7) + 1) : 0
  let place = 13 + 3 * colours
  // Extensions are rows of blocks, each with its length in front; an empty one is the last.
  while (head[place] === 0x21) {
    place += 2
    while (head[place]) place += head[place]! + 1
    place++
  }
  if (place + 9 > head.length) return undefined
  return { width: head.readUInt16LE(place + 5), height: head.readUInt16LE(place + 7) }
}

/** Whether a picture that begins like this has too many points for a page; nothing where that isn't told yet. */
export function isLargeBy(head: Buffer): boolean | undefined {
  const isWebp = head.length >= WEBP_START && head.toString('latin1', 8, 12) === 'WEBP'
  const size = probe(isWebp ? firstPart(head) : head)
  if (!size) return undefined
  if ([size, ...(size.variants ?? [])].some(isLarge)) return true
  if (size.type !== 'gif') return false
  const frame = firstFrame(head)
  return frame && isLarge(frame)
}
