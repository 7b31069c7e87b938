/**
 * Where the site keeps each value, in the order in which they are written: of the two forms of one key the last wins.
 */
const KEYS = [
  ['token', 'token'],
  ['clientType', 'CLIENT_TYPE'],
  ['CLIENT_TYPE', 'CLIENT_TYPE'],
  ['uid', 'uid'],
] as const

/** The pairs of the address's fragment as they stand; a value ends at its second "=". */
const pairsOf = (fragment: string) =>
  new Map(
    fragment.split('&').map((piece) => {
      const [key, value] = piece.split('=')
      return [key, value]
    }),
  )

/** Whether every page around this one may sign visitors in; a page that stands alone has only itself to ask. */
function isTrusted(origins: string[]): boolean {
  // A browser that doesn't tell whose frame this is can't be the client's.
  const around = [...(location.ancestorOrigins ?? ['unknown'])]
  return (around.length ? around : [location.origin]).every((origin) => origins.includes(origin))
}

/** Takes over the session that the client leaves in the page's address, so that the site's pages start signed in. */
export function handOver(origins: string[]): void {
  const values = pairsOf(location.hash.slice(1))
  history.replaceState(null, '', location.pathname)
  if (!isTrusted(origins)) return
  for (const [key, name] of KEYS) {
    const value = values.get(key)
    if (value) localStorage.setItem(name, value)
  }
}
