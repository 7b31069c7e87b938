import type { ResourceTableColumn } from '@/core/api'

export const MAX_SORT_COLUMNS = 10
export const MAX_GROUPS = 10
export const ORDER_COLUMN_TYPE = { TEXT: 1, NUMBER: 2 } as const

/** Each row of a table is told by this column. */
const KEY_COLUMN = 'ID'

export interface SortColumn extends ResourceTableColumn {
  isSelected: boolean
  isDefault: 0 | 1
  /** An `ORDER_COLUMN_TYPE` value. */
  type: number
}

export interface FilterGroup {
  groupName: string
  columns: (ResourceTableColumn & { isSelected: boolean })[]
}

/** The entries of a stored list, which may be no list or have holes. */
const listed = <T>(value: unknown) => (Array.isArray(value) ? (value.filter(Boolean) as T[]) : [])

/** What a stored configuration holds; `undefined` when it can't be read at all. */
function read<T>(text: string | undefined, listOf: (value: unknown) => unknown): T[] | undefined {
  if (!text) return []
  try {
    return listed(listOf(JSON.parse(text)))
  } catch {
    return undefined
  }
}

/** The columns by which readers can sort. A first publication starts with the key column alone. */
export function toSortColumns(
  columns: ResourceTableColumn[],
  stored: string | undefined,
  isFirst: boolean,
): { list: SortColumn[]; isBroken: boolean } {
  const saved = isFirst ? [] : read<SortColumn>(stored, (value) => value)
  const list = columns.map((column): SortColumn => {
    const known = saved?.find(({ colKey }) => colKey === column.colKey)
    if (known) return { ...column, ...known, isSelected: true }
    const isKey = isFirst && column.colKey === KEY_COLUMN
    return { ...column, isSelected: isKey, isDefault: isKey ? 1 : 0, type: ORDER_COLUMN_TYPE.TEXT }
  })
  return { list, isBroken: !saved }
}

const chosenOf = <Column extends { isSelected: boolean }>(columns: Column[]) =>
  columns.flatMap(({ isSelected, ...column }) => (isSelected ? [column] : []))

export const toOrderJson = (columns: SortColumn[]) => JSON.stringify(chosenOf(columns))

const withTicks = (columns: ResourceTableColumn[], ticked: string[]) =>
  columns.map((column) => ({ ...column, isSelected: ticked.includes(column.colKey) }))

/** The groups of columns by which readers can filter. Columns that the table no longer has drop out. */
export function toFilterGroups(
  columns: ResourceTableColumn[],
  stored: string | undefined,
): { list: FilterGroup[]; isBroken: boolean } {
  type Saved = { groupName?: string; options?: unknown }
  const saved = read<Saved>(stored, (value) => (value as { filters?: unknown } | null)?.filters)
  const list = (saved ?? []).map(({ groupName = '', options }) => ({
    groupName,
    columns: withTicks(
      columns,
      listed<ResourceTableColumn>(options).map(({ colKey }) => colKey),
    ),
  }))
  return { list, isBroken: !saved }
}

export const newGroup = (columns: ResourceTableColumn[], count: number): FilterGroup => ({
  groupName: `自定义筛选${count || ''}`,
  columns: withTicks(columns, []),
})

export const toFilterJson = (groups: FilterGroup[]) =>
  JSON.stringify({
    filters: groups.map(({ groupName, columns }) => ({
      groupName,
      options: chosenOf(columns),
    })),
  })
