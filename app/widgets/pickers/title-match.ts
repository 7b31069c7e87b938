type Matcher = (query: string) => (title: string) => boolean

/** Whether a title holds what was typed. */
export const plainMatcher: Matcher = (query) => {
  const text = query.toLowerCase()
  return (title) => title.toLowerCase().includes(text)
}

/** Whether a title matches what was typed: a regular expression, or plain text if it is none. */
export const patternMatcher: Matcher = (query) => {
  try {
    const expression = new RegExp(query, 'i')
    return (title) => expression.test(title)
  } catch {
    return plainMatcher(query)
  }
}
