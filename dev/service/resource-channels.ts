import type { ResourceSearchConfig } from '../../app/core/api'
import { perWorld } from './world'

export type TableRow = Record<string, string>

/** A resource channel whose posts were made from a table. */
export interface TableChannel {
  tableId: number
  templateId: number
  orderConfigJson: string
  filterConfigJson: string
  /** A publication is under way. */
  isRunning: boolean
  /** It is the channel's first one, whose posts count when all are there. */
  isFirst: boolean
  /** When the templates were last applied to every post. */
  appliedAt: number
  /** The rows as they were published, by the ids of their posts. */
  rows: Map<string, TableRow>
}

export const tableChannels = perWorld(() => new Map<number, TableChannel>())

interface Column {
  colKey: string
  name: string
}

/** What readers can choose from, made of the columns that a manager has chosen. */
export function searchConfigOf({
  rows,
  orderConfigJson,
  filterConfigJson,
}: TableChannel): ResourceSearchConfig {
  const { filters = [] } = JSON.parse(filterConfigJson || '{}') as {
    filters?: { groupName: string; options: Column[] }[]
  }
  const valuesOf = ({ colKey }: Column) => [...new Set([...rows.values()].map((row) => row[colKey] ?? ''))]
  const order = JSON.parse(orderConfigJson || '[]') as Column[]
  return {
    filterList: filters.flatMap(({ options }) =>
      options.map((column) => ({
        groupName: column.name,
        indexListKey: column.colKey,
        valueList: ['全部', ...valuesOf(column)],
      })),
    ),
    orderList: order.flatMap(({ colKey, name }) => [
      { index: colKey, sort: 2, value: `${name}从高到低` },
      { index: colKey, sort: 1, value: `${name}从低到高` },
    ]),
  }
}
