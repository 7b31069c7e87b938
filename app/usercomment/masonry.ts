/**
 * Packs cards of different heights into the columns of a grid whose rows are 1 px high: each card spans as many rows as
 * it is high, and the grid puts it where there is room first. Cards that change their width are measured anew.
 */
export function packCards(grid: HTMLElement): void {
  const cards = [...grid.children] as HTMLElement[]
  const gap = Number.parseFloat(getComputedStyle(grid).columnGap)

  const pack = () => {
    const heights = cards.map(({ offsetHeight }) => offsetHeight)
    cards.forEach((card, place) => (card.style.gridRowEnd = `span ${heights[place]! + gap}`))
  }
  new ResizeObserver(pack).observe(grid)
  pack()
}
