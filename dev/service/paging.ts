/** One page of a list by cursor; the cursor is the number of rows already given. */
export function pageOf<T>(rows: T[], context: string | undefined, size = 20) {
  const start = Number(context) || 0
  const end = start + size
  const hasMore = end < rows.length
  return { list: rows.slice(start, end), hasMore, context: hasMore ? String(end) : '' }
}

/** The first page, the last one and those around the open one; 0 stands for those left out. */
function offeredPages(pageIndex: number, pageCount: number): number[] {
  const near = (page: number) => page === 1 || page === pageCount || Math.abs(page - pageIndex) <= 2
  const pages = Array.from({ length: pageCount }, (_, index) => index + 1)
  return pages.map((page) => (near(page) ? page : 0)).filter((page, index, all) => page || all[index - 1])
}

/** One page of a list by number, with the pager's own record. */
export function numberedPage<T>(rows: T[], page: string | undefined, size = 20) {
  const pageCount = Math.max(1, Math.ceil(rows.length / size))
  const pageIndex = Math.min(Math.max(1, Number(page) || 1), pageCount)
  return {
    list: rows.slice((pageIndex - 1) * size, pageIndex * size),
    page: {
      count: rows.length,
      pageSize: size,
      pageCount,
      pageIndex,
      pageStep: 1,
      previous: Math.max(1, pageIndex - 1),
      next: Math.min(pageCount, pageIndex + 1),
      pages: offeredPages(pageIndex, pageCount),
    },
  }
}
