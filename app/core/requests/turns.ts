const last = new Map<string, Promise<unknown>>()

/** Does a piece of work as soon as all earlier work on the same `subject` has ended, however it went. */
export function inTurn<T>(subject: string, work: () => Promise<T>): Promise<T> {
  const own = (last.get(subject) ?? Promise.resolve()).then(work, work)
  last.set(subject, own)
  const forget = () => void (last.get(subject) === own && last.delete(subject))
  own.then(forget, forget)
  return own
}
