type Pairs = Record<string, string>

/** Text with a malformed percent sign stays as it is. */
export function decode(text: string, read = decodeURIComponent): string {
  try {
    return read(text)
  } catch {
    return text
  }
}

/** The pieces that hold exactly one "=". */
function pairs(query: string, readValue = (value: string) => value): Pairs {
  const pieces = query.split('&').map((piece) => piece.split('='))
  return Object.fromEntries(
    pieces.filter((piece) => piece.length === 2).map(([key, value]) => [key!, readValue(value!)]),
  )
}

function addressPairs(query: string): Pairs {
  const pieces = query.split('&').filter(Boolean)
  return Object.fromEntries(
    pieces.map((piece) => {
      const [key, value = ''] = piece.split('=')
      return [key!, decode(value, decodeURI)]
    }),
  )
}

/** The parameters of a query that was encoded twice. */
export const getStrParams = (query: string) => pairs(decode(decode(query.replace('?', ''))))

export const getStrParamsValueDecode = (query: string) =>
  pairs(query.replace('?', ''), (value) => decode(value))

export const formatParamToUrlSearch = (params: Record<string, unknown>, prefix = '?') =>
  Object.entries(params)
    .map(([key, value], place) => `${place ? '&' : prefix}${key}=${encodeURIComponent(String(value))}`)
    .join('')

/** The parameters in the page's own address. */
export const getParamsUrl = (part: 'search' | 'hash' = 'search') => addressPairs(location[part].slice(1))

export function getParamsByUrl(url: string, separator = '?'): Pairs {
  const place = url.indexOf(separator)
  return place < 0 ? {} : addressPairs(url.slice(place + separator.length))
}

interface TreeMap {
  each(callback: (key: string, value: unknown) => void): void
}

function queryPieces(value: unknown, name: string, encode?: boolean | null): string[] {
  if (value == null) return []
  if (Array.isArray(value)) {
    return value.flatMap((entry, index) => queryPieces(entry, `${name}[${index}]`, encode))
  }
  if (typeof value === 'object') {
    const inner = name ? `${name}.` : ''
    return Object.entries(value).flatMap(([key, entry]) => queryPieces(entry, inner + key, encode))
  }
  // Only `null` and `true` ask for encoding; a caller that says nothing gets the values as they are.
  const text = String(value)
  return [`${name}=${encode === null || encode ? encodeURIComponent(text) : text}`]
}

export const object = {
  parse: (text: string): unknown => JSON.parse(text),
  /** Writes nested values as `user.name=…` and `list[0]=…`. */
  objectToQueryString: (value: unknown, prefix = '', encode?: boolean | null) =>
    queryPieces(value, prefix, encode).join('&'),
  treeMapToQueryString(map: TreeMap, prefix = '', encode?: boolean | null): string {
    const entries: Record<string, unknown> = {}
    map.each((key, value) => (entries[key] = value))
    return queryPieces(entries, prefix, encode).join('&')
  },
}
