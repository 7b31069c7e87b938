/** Whether both addresses belong to one site. The `app` scheme has no origin of its own in Node. */
export function isSameSite(address: string, other: string): boolean {
  if (!URL.canParse(address) || !URL.canParse(other)) return false
  const [a, b] = [new URL(address), new URL(other)]
  return a.protocol === b.protocol && a.host === b.host
}

/** Whether both addresses name one page, whatever their queries and fragments say. */
export function isSamePage(address: string, other: string): boolean {
  const path = (url: string) => new URL(url).pathname.replace(/\/+$/, '')
  return isSameSite(address, other) && path(address) === path(other)
}
