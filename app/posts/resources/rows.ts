import type { ResourceSearchConfig } from '@/core/api'
import type { Article } from '@/core/types'
import { resetImgUrlWH } from '@/core/utils/images'
import { renderedMarkup } from '@/widgets/homepage/source'

export type FilterGroup = NonNullable<ResourceSearchConfig['filterList']>[number]
export type Order = NonNullable<ResourceSearchConfig['orderList']>[number]

const PICTURE_SIZE = 500

/** A row as it is shown: nothing in it acts, and its pictures are small. */
export function toRow(row: Article): Article {
  const template = document.createElement('template')
  template.innerHTML = renderedMarkup(row.itemHtml ?? '')
  for (const image of template.content.querySelectorAll('img[src]')) {
    image.setAttribute('src', resetImgUrlWH(image.getAttribute('src'), PICTURE_SIZE, PICTURE_SIZE))
  }
  return { ...row, itemHtml: template.innerHTML }
}

/** The groups as they are offered: the first value of each stands for no choice. */
export const offeredGroups = ({ filterList }: ResourceSearchConfig): FilterGroup[] =>
  (filterList ?? []).map((group) => ({ ...group, valueList: (group.valueList ?? []).slice(1) }))

/** The chosen values as the service reads them; empty when nothing is chosen. */
export function filterText(groups: FilterGroup[], chosen: ReadonlyMap<string, string[]>): string {
  const filters = groups
    .map(({ indexListKey }) => ({ indexListKey, values: chosen.get(indexListKey) ?? [] }))
    .filter(({ values }) => values.length > 0)
  return filters.length ? JSON.stringify({ filters }) : ''
}
