/** Whether a title matches what was typed: a regular expression, or plain text if it is none. */
export function titleMatcher(query: string): (title: string) => boolean {
  try {
    const expression = new RegExp(query, 'i')
    return (title) => expression.test(title)
  } catch {
    const text = query.toLowerCase()
    return (title) => title.toLowerCase().includes(text)
  }
}
