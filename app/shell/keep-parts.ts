import { isReachable, untilReachable } from '@/core/page/missing-parts'

const load = (part: string, cache?: RequestCache) =>
  fetch(import.meta.env.BASE_URL + part, { cache }).then(
    (answer) => (answer.ok ? answer.text() : undefined),
    () => undefined,
  )

/** Gives the text of a part, after an outage if need be. One that fails while the site answers is passed over. */
async function keep(part: string, cache?: RequestCache): Promise<string | undefined> {
  const text = await load(part, cache)
  if (text !== undefined || (await isReachable())) return text
  await untilReachable()
  return keep(part, cache)
}

/**
 * Has a browser keep every part of the client while the page has nothing else to do, so that an outage finds them there,
 * and so does a release that takes them away: most browsers never ask again for a part that has failed.
 */
export async function keepParts(): Promise<void> {
  const list = await keep('parts.json', 'no-cache')
  for (const part of JSON.parse(list ?? '[]') as string[]) await keep(part)
}
