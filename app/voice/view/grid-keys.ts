const TILE = 'button.tile'

/** The nearest tile in the next row above (-1) or below (1). */
function inNextRow(tiles: HTMLElement[], from: HTMLElement, direction: 1 | -1): HTMLElement | undefined {
  const isBeyond = (tile: HTMLElement) => (tile.offsetTop - from.offsetTop) * direction > 0
  const distance = (tile: HTMLElement) =>
    Math.abs(tile.offsetTop - from.offsetTop) * 10_000 + Math.abs(tile.offsetLeft - from.offsetLeft)
  return tiles.filter(isBeyond).toSorted((one, other) => distance(one) - distance(other))[0]
}

/** Moves the focus among the tiles as they lie on the screen. */
export function moveAmongTiles(event: KeyboardEvent): void {
  const from = event.target as HTMLElement
  const tiles = [...(event.currentTarget as HTMLElement).querySelectorAll<HTMLElement>(TILE)]
  const index = tiles.indexOf(from)
  const targets: Record<string, () => HTMLElement | undefined> = {
    ArrowLeft: () => tiles[index - 1],
    ArrowRight: () => tiles[index + 1],
    ArrowUp: () => inNextRow(tiles, from, -1),
    ArrowDown: () => inNextRow(tiles, from, 1),
    Home: () => tiles[0],
    End: () => tiles.at(-1),
  }
  const target = targets[event.key]
  if (!target || index < 0) return
  event.preventDefault()
  target()?.focus()
}
