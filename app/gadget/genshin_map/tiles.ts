import { GridLayer, type Coords, type DoneCallback } from 'leaflet'
import { IMAGE_HOST } from '@/core/constants'
import { tilePath, TILES } from './points'

/** Leaflet's own layer of pictures gives those that leave an address that pages may not show. */
const Tiles = GridLayer.extend({
  createTile(place: Coords, done: DoneCallback) {
    const tile = Object.assign(new Image(), { alt: '', src: IMAGE_HOST + tilePath(place) })
    tile.onload = () => done(undefined, tile)
    tile.onerror = () => done(new Error('no tile'), tile)
    return tile
  },
}) as new (options: typeof TILES) => GridLayer

/** The ground of the map. */
export const createTiles = () => new Tiles(TILES)
