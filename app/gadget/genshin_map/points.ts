import type { GridLayerOptions } from 'leaflet'

export interface MapPoint {
  id: string
  lng: string
  lat: string
  level: string
  /** What is there; several points may have the same. */
  itemId: string
  category: string
}

/** Reads the list of all points: a header, then a line for each. */
export const readMapPoints = (text: string): MapPoint[] =>
  text
    .split('\n')
    .slice(1)
    .map((line) => {
      const [id = '', lng = '', lat = '', level = '', itemId = '', category = ''] = line.trim().split(',')
      return { id, lng, lat, level, itemId, category }
    })

export const TILES = { tileSize: 256, minZoom: 3, maxZoom: 7 } satisfies GridLayerOptions & object

/**
 * The picture of a tile: columns are counted from the map's middle to the east, rows to the north. Columns go round the
 * world; above and below it there is nothing.
 */
export function tilePath({ x, y, z }: { x: number; y: number; z: number }): string {
  const across = 2 ** z
  if (y < 0 || y >= across) return ''
  const column = (((x % across) + across) % across) - across / 2
  return `genshin/map2/${z + 1}/tile-${column}_${across / 2 - 1 - y}_m.png`
}
