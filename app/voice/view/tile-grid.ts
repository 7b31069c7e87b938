import { onMounted, onScopeDispose, reactive } from 'vue'

interface Stage {
  width: number
  height: number
}

export interface TileGrid {
  columns: number
  /** Of one tile. */
  width: number
  height: number
  /** Of the picture on it. */
  face: number
}

const GAP = 8
const SHAPE = 4 / 3
const WIDEST = 264
/** Smaller ones hold no name. */
const SMALLEST = { width: 120, height: 100 }
/** In steps, so that pictures aren't loaded anew at every change of the window. */
const FACES = [96, 80, 64, 50]

/**
 * Finds the largest tiles that fill the stage with so many people. The rows have equally many, or one fewer in the
 * last ones. A crowd gets the smallest tiles, which scroll.
 */
export function tileGrid(count: number, stage: Stage): TileGrid {
  const inRow = (columns: number) => (stage.width - GAP * (columns - 1)) / columns
  const widthOf = (columns: number) => {
    const rows = Math.ceil(count / columns)
    return Math.min(WIDEST, inRow(columns), ((stage.height - GAP * (rows - 1)) / rows) * SHAPE)
  }
  const mostColumns = Math.max(1, Math.floor((stage.width + GAP) / (SMALLEST.width + GAP)))
  let columns = 1
  for (let tried = 2; tried <= Math.min(count, mostColumns); tried++) {
    if (widthOf(tried) >= widthOf(columns)) columns = tried
  }
  columns = Math.ceil(count / Math.ceil(count / columns))
  let width = Math.floor(widthOf(columns))
  let height = Math.floor(width / SHAPE)
  if (height < SMALLEST.height) {
    columns = Math.ceil(count / Math.ceil(count / mostColumns))
    width = Math.floor(Math.min(inRow(columns), SMALLEST.height * SHAPE))
    height = SMALLEST.height
  }
  return { columns, width, height, face: FACES.find((face) => face <= height / 2) ?? FACES.at(-1)! }
}

/** What the styles of the tiles and of the element around them need of a grid. */
export const gridStyle = ({ columns, width, height }: TileGrid) => ({
  '--tile-width': `${width}px`,
  '--tile-height': `${height}px`,
  maxWidth: `${columns * (width + GAP) - GAP}px`,
})

/** The size of the stage on which the calling component's element lies. */
export function useStage(element: () => HTMLElement | null): Stage {
  const stage = reactive({ width: 0, height: 0 })
  const sizes = new ResizeObserver(([{ contentRect }]) => {
    stage.width = contentRect.width
    stage.height = contentRect.height
  })
  onMounted(() => sizes.observe(element()!.parentElement!))
  onScopeDispose(() => sizes.disconnect())
  return stage
}
