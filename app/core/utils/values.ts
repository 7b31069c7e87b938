export const isString = (value: unknown): value is string => typeof value === 'string'

export const isObject = (value: unknown): value is Record<string, unknown> =>
  Object.prototype.toString.call(value) === '[object Object]'

export const hasOwn = (object: object, key: PropertyKey) => Object.hasOwn(object, key)

/** A loose test: any one character may stand between the digits. */
export const isNumber = (text: string | number) => /^[0-9]+.?[0-9]*$/.test(String(text))

/** Gives a failure as a value: `[null, value]` or `[error]`. */
export const to = <T>(promise: Promise<T>): Promise<[null, T] | [unknown]> =>
  promise.then(
    (value): [null, T] => [null, value],
    (error: unknown): [unknown] => [error],
  )

/** The first complaint that one of several form fields has. */
export function validateGroup<K extends string = 'validate'>(
  list: Record<K, () => unknown>[],
  method = 'validate' as K,
): unknown {
  return list.find((field) => field[method]())?.[method]()
}

/** Whether `current` is newer than `other`; both have three parts, any other form gives false. */
export function compareVersion(current: string, other: string): boolean {
  const [own, others] = [current, other].map((version) => version.split('.').map(Number))
  if (own!.length !== 3 || others!.length !== 3) return false
  const place = own!.findIndex((part, index) => part !== others![index])
  return place >= 0 && own![place]! > others![place]!
}

/** Whether version `a` is at least `b`, as far as both have parts. */
export function versionCompare(a?: string, b?: string): boolean {
  if (!a || !b) return false
  const others = b.split('.').map(Number)
  const difference = a
    .split('.')
    .slice(0, others.length)
    .map((part, place) => Number(part) - others[place]!)
    .find((step) => step !== 0)
  return (difference ?? 0) >= 0
}
