import type { createThumbnails } from '@/core/utils/thumbnails'

/** What the list of recommendations tells of an island. */
export interface RecommendedIsland {
  id: number
  defaultChannelId: number
  bannerUrl?: string
  coverUrl?: string
  title: string
  description: string
  countMember: number
  typeName: string
}

type ThumbnailOf = ReturnType<typeof createThumbnails>['resetImgUrlWH']

/** A tile for an island, made from the page's template. All that people wrote goes in as text. */
function tileOf(island: RecommendedIsland, template: HTMLTemplateElement, thumbnailOf: ThumbnailOf): Node {
  const tile = document.importNode(template.content, true)
  const part = <E extends Element = HTMLElement>(selector: string) => tile.querySelector<E>(selector)!

  const place = [island.id, island.defaultChannelId].map(encodeURIComponent).join('/')
  part<HTMLAnchorElement>('a').href = `/channel/${place}`
  if (island.bannerUrl) part<HTMLImageElement>('.island-banner').src = thumbnailOf(island.bannerUrl, 300, 144)
  else part('.island-banner').remove()
  if (island.coverUrl) {
    const cover = Object.assign(new Image(80, 80), { alt: '', src: thumbnailOf(island.coverUrl, 80, 80) })
    part('.cover').append(cover)
  } else {
    part('.cover').textContent = [...island.title].slice(0, 2).join('')
  }
  part('.members b').textContent = String(island.countMember)
  part('strong').textContent = island.title
  part('.description').textContent = island.description
  part('.game').textContent = island.typeName
  return tile
}

/** Fills the list with the islands that the service recommends. Without them it stays empty. */
export async function showIslands(service: string, list: Element, thumbnailOf: ThumbnailOf): Promise<void> {
  try {
    const body = new URLSearchParams({ clientType: '3' })
    const reply = await fetch(`${service}/island/islandRecommend`, { method: 'POST', body })
    const { data } = (await reply.json()) as { data?: { list?: RecommendedIsland[] } }
    const template = document.querySelector<HTMLTemplateElement>('#island')!
    if (data?.list) list.replaceChildren(...data.list.map((island) => tileOf(island, template, thumbnailOf)))
  } catch (error) {
    console.warn('no recommendations', error)
  }
}
